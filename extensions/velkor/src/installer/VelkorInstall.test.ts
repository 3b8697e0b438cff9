/*
 * Runs VelkorInstall and UpdateOffer against a fake desktop API, with scripted answers to the
 * questions and an installer that merely changes a variable. The fake program reports that
 * variable as its version, so installing, cancelling and updating in a terminal all show up the
 * way they would with a real engine. Tests then look at the provider, the record on disk, the
 * stopped machines and the questions asked.
 */
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { env, type Provider, process, provider as providers, window } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { VelkorBinary } from '../engine/VelkorBinary.ts';
import { createMachine } from '../testing/scriptEngine.ts';
import { BaseInstaller } from './BaseInstaller.ts';
import { UpdateOffer } from './UpdateOffer.ts';
import { VelkorInstall } from './VelkorInstall.ts';

/** Answers each question with the next of the answers. The installer brings an engine of the version. */
async function setUp(installed: string, answers: string[], brought = '6.2.0') {
  // The folder is named but not created, so that a test can create it, block it with a file, or
  // prove that it was never needed.
  const storagePath = join(await createTemporaryFolder(), 'storage');
  const api = startFakeApi({ platform: 'win32', storagePath });
  // Shared by the fake program, the installer and installInTerminal. Changing it stands for
  // replacing the engine on disk.
  let version = installed;
  const stopped: string[] = [];
  process.exec = async (command, args = []) => {
    if (args[0] === 'machine') stopped.push(args.join(' '));
    // An empty version means that there is no engine: the call fails as it does for a program that
    // doesn't exist.
    if (args[0] === '--version' && !version) throw new Error('ENOENT');
    return { command, stdout: command === 'where' ? '' : `velkor version ${version}`, stderr: '' };
  };
  // Once the answers are used up this gives undefined, like a question closed without a choice.
  // The order of the answers must follow the order of the questions.
  window.showInformationMessage = async () => answers.shift();
  env.openExternal = async () => true;

  const packagePath = join(storagePath, '..', 'velkor.msi');
  await writeFile(packagePath, '');
  class TestInstaller extends BaseInstaller {
    /**
     * The name on the right is the constant outside the class, not the field itself.
     */
    packagePath = packagePath;
    install = async () => {
      version = brought;
      // An empty version plays an installer that reports failure. Any other reports success, even
      // if it brought the old engine again.
      return brought !== '';
    };
    update = () => this.install();
    getPreflightChecks = () => [];
    getUpdatePreflightChecks = () => [];
  }
  // One machine runs and the other is as createMachine makes it by default. An update therefore
  // asks first whether to stop a machine, and that takes up the first answer.
  const machines = { list: [createMachine({ Running: true, VMType: 'wsl' }), createMachine()], error: '' };
  const wipe = vi.fn(async () => {});
  const binary = new VelkorBinary();
  const install = new VelkorInstall(
    api.context,
    binary,
    { getJSONMachineList: async () => machines, calcVelkorMachineSetting: async () => {} },
    new TestInstaller(),
    { getActions: async () => [{ name: 'all', execute: wipe }] },
  );
  const provider: Provider = providers.createProvider({ id: 'velkor', name: 'Velkor', status: 'installed' });
  const questions = () => api.callsOf('window.showInformationMessage').map(([question]) => String(question));
  const record = async () => JSON.parse(await readFile(join(storagePath, 'velkor-ext.json'), 'utf-8'));
  const installInTerminal = (other: string) => {
    version = other;
  };
  return {
    ...{ api, install, binary, provider, questions, record, stopped, wipe },
    ...{ storagePath, packagePath, installInTerminal },
  };
}

test('installs the engine when the user wants it', async () => {
  const { api, install, provider, record } = await setUp('', ['No', 'Yes']);
  await install.doInstallVelkor(provider);
  expect(provider.detectionChecks).toEqual([]);
  await install.doInstallVelkor(provider);
  expect(provider.detectionChecks).toEqual([{ name: 'Velkor 6.2.0 found', status: true }]);
  expect(api.contextValues.get('velkor.isImportNativeCASupported')).toBe(true);
  expect(await record()).toEqual({ lastUpdateCheck: 0, velkorVersion: '6.2.0' });
});

test('an engine is installed also when that can’t be noted', async () => {
  const { api, install, provider, storagePath } = await setUp('', ['Yes']);
  // A file where the folder should be makes creating the folder fail, and with it the writing of
  // the record.
  await writeFile(storagePath, 'in the way');
  const log = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => log.mockRestore());
  await install.doInstallVelkor(provider);
  expect(api.contextValues.get('velkor.isImportNativeCASupported')).toBe(true);
  expect(log).toHaveBeenCalled();
});

test('offers an update until the user has it, or doesn’t want it', async () => {
  // Each pair serves one update: the first answer stops the machine, the second replies to the
  // offer itself. From 6.1.0 to 6.2.0 the major version stays the same, so no question about
  // deleting data comes between.
  const { api, install, binary, provider, record, stopped, storagePath } = await setUp('6.1.0', [
    ...['Yes', 'Ignore'],
    ...['Yes', 'Yes'],
  ]);
  await mkdir(storagePath);
  // A record that can't be parsed counts as an empty one, so the update is offered all the same
  // and the next write replaces the file.
  await writeFile(join(storagePath, 'velkor-ext.json'), 'damaged');
  vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => void vi.restoreAllMocks());
  const offer = new UpdateOffer(provider, binary, install, { shouldNotifySetup: true });
  await offer.initCheckAndRegisterUpdate();
  const [shown] = api.providers;
  const update = shown?.update;
  expect(update?.version).toBe('6.2.0');
  await update?.update(console);
  expect(stopped).toEqual(['machine stop velkor-machine-default']);
  expect(await record()).toEqual({ lastUpdateCheck: 0, ignoreVersionUpdate: '6.2.0' });
  // Ignoring an update fires no event of its own here. The next check, set off by this one, reads
  // the record and withdraws the offer.
  api.fire('provider.onDidUnregisterContainerConnection', { providerId: 'velkor' });
  await vi.waitFor(() => expect(shown?.update).toBeUndefined());

  // Without the ignored version in the record, the same update is offered again.
  await writeFile(join(storagePath, 'velkor-ext.json'), '{}');
  api.fire('provider.onDidUnregisterContainerConnection', { providerId: 'velkor' });
  await vi.waitFor(() => expect(shown?.update).toBeDefined());
  await shown?.update?.update(console);
  expect(provider.version).toBe('6.2.0');
  // The ignored version is gone from the record, since JSON leaves out keys whose value is
  // undefined.
  expect(await record()).toEqual({ lastUpdateCheck: 0, velkorVersion: '6.2.0' });
  await vi.waitFor(() => expect(shown?.update).toBeUndefined());
  offer.dispose();
});

test('updates nothing that was updated in a terminal meanwhile', async () => {
  const { api, install, binary, provider, questions, installInTerminal } = await setUp('6.1.0', []);
  const offer = new UpdateOffer(provider, binary, install, { shouldNotifySetup: true });
  await offer.initCheckAndRegisterUpdate();
  // The offer for 6.2.0 still stands at this moment. Accepting it must read the version again,
  // find 6.3.0 and end before the first question.
  installInTerminal('6.3.0');
  await api.providers[0]?.update?.update(console);
  expect(questions()).toEqual([]);
  expect(provider.version).toBe('6.3.0');
  await vi.waitFor(() => expect(api.providers[0]?.update).toBeUndefined());
  offer.dispose();
});

// In the first case the installer reports failure. In the second it reports success but 6.1.0 is
// still there, which only asking the program reveals.
test.each([
  ['', 'failed'],
  ['6.1.0', 'was cancelled'],
])('claims no update that %s(%s)', async brought => {
  const { api, install, provider, storagePath } = await setUp('6.1.0', ['Yes', 'Yes'], brought);
  await expect(install.performUpdate(provider, { version: '6.1.0' })).rejects.toThrow('was not installed');
  expect(provider.version).toBeUndefined();
  expect(api.contextValues.size).toBe(0);
  // The storage folder was never created, so nothing was noted.
  await expect(readFile(storagePath)).rejects.toThrow('ENOENT');
});

// The answers go, in order, to stopping the machine, deleting the data, confirming that, and the
// update. 'Skip' leaves out the confirmation, so the third answer in the first row already accepts
// the update. In the third row the deletion is confirmed but the update declined, and the data
// stays.
test.each([
  [['Yes', 'Skip', 'Yes'], false, '6.2.0'],
  [['Yes', 'Yes', 'Yes', 'Yes'], true, '6.2.0'],
  [['Yes', 'Yes', 'Yes', 'No'], false, undefined],
  [['Yes', 'Yes', 'No'], false, undefined],
  [['Yes', 'Cancel'], false, undefined],
  [['No'], false, undefined],
])(
  'removes all data before a great step only when it’s wanted twice, and the update too: %o',
  async (answers, isWiped, version) => {
    const { install, provider, wipe } = await setUp('5.8.5', answers);
    await install.performUpdate(provider, { version: '5.8.5' });
    expect(wipe).toHaveBeenCalledTimes(isWiped ? 1 : 0);
    expect(provider.version).toBe(version);
  },
);

test('removes nothing for an update that this build of the application doesn’t bring', async () => {
  const { install, provider, questions, wipe, packagePath } = await setUp('5.8.5', ['Yes', 'Yes', 'Yes']);
  // Without the package there is no update to offer, so performUpdate ends before it asks about
  // machines or data.
  await rm(packagePath);
  await install.performUpdate(provider, { version: '5.8.5' });
  expect(questions()).toEqual([]);
  expect(wipe).not.toHaveBeenCalled();
});

test('leaves a certain version of Windows to the user', async () => {
  // The last 'Yes' asks for the instructions. Only then is the data deleted and the guide opened,
  // while the provider gets no new version.
  const { api, install, provider, questions, wipe } = await setUp('5.3.1', ['Yes', 'Yes', 'Yes', 'Yes']);
  await install.performUpdate(provider, { version: '5.3.1' });
  expect(questions().at(-1)).toContain('requires manual installation');
  expect(wipe).toHaveBeenCalledOnce();
  expect(api.callsOf('env.openExternal')).toHaveLength(1);
  expect(provider.version).toBeUndefined();
});

test('takes an engine that tells no version for no older one', async () => {
  const { install } = await setUp('unknown', []);
  const check = await install.checkForUpdate({ version: 'unknown' });
  expect(check.hasUpdate).toBe(false);
});
