/*
 * Runs the whole extension on a scripted system, where each test lays down what the engine's
 * commands answer. Most of the work starts only after activate has returned, so the tests wait for
 * its results. They cover what each platform registers, a machine created later, and a list of
 * connections that never arrives.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Uri } from '@velkor-desktop/api';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, onTestFinished, test, vi } from 'vitest';
import { getBundledFileName } from './installer/bundledVelkor.ts';
import { createMachine, type EngineAnswers, SILENCE, scriptSystem } from './testing/scriptEngine.ts';
import { VelkorExtension } from './VelkorExtension.ts';

// Nothing is found later that wasn't looked for at once.
vi.mock('./async/repeat.ts', () => ({ repeat: (work: () => Promise<void>) => work() }));

test.each([
  ['win32', ['hypervPrep', 'uninstallLegacyVelkorInstaller', 'onboarding.installWSL']],
  ['darwin', ['socketCompatibilityMode', 'enableCompatibilityMode']],
] as const)('brings what only %s has', async (platform, commands) => {
  const folder = await createTemporaryFolder();
  // An empty home, so that the outcome doesn't depend on files of whoever runs the tests.
  vi.stubEnv('HOME', folder);
  onTestFinished(() => void vi.unstubAllEnvs());
  const { api } = scriptSystem(platform, {
    '--version': 'velkor version 5.4.0',
    'machine list': [createMachine({ Running: true })],
    'machine inspect': [],
    'connection list': [],
  });
  await mkdir(join(folder, 'assets'));
  // The extension is told below that it lies in this folder. An empty file under the bundled name
  // is enough for the update that is expected.
  await writeFile(join(folder, 'assets', getBundledFileName(platform)), '');
  const extension = new VelkorExtension({ ...api.context, extensionUri: Uri.file(folder) });
  await extension.activate();
  const [provider] = api.providers;
  await eventually(() => {
    expect([...api.commands.keys()]).toEqual(expect.arrayContaining(commands.map(name => `velkor.${name}`)));
    expect(provider).toMatchObject({ status: 'ready', update: { version: expect.any(String) } });
  });
  expect(provider?.installation?.preflightChecks?.()).not.toEqual([]);
  expect(provider?.containerFactory).toBeDefined();
  expect(await provider?.cleanup?.getActions()).toHaveLength(3);
  expect(console.error).not.toHaveBeenCalled();

  await extension.deactivate();
  api.stop();
  // Whatever was registered has to be gone, and not only the commands looked for above.
  expect(api.commands.size).toBe(0);
});

test('shows a new machine as soon as it is there', async () => {
  vi.stubEnv('HOME', await createTemporaryFolder());
  onTestFinished(() => void vi.unstubAllEnvs());
  // Kept in a variable, because the test changes an answer while the extension runs.
  const answers: EngineAnswers = {
    '--version': 'velkor version 5.3.0',
    'machine list': [],
    'machine inspect': [],
  };
  const { api } = scriptSystem('darwin', answers);
  const extension = new VelkorExtension(api.context);
  await extension.activate();
  const [provider] = api.providers;
  await eventually(() => expect(provider?.status).toBe('installed'));
  // The first look has to be over before the machine is added, or it could find the machine by
  // itself.
  await eventually(() => expect(api.notifications).toHaveLength(1));

  // `repeat` does its work just once here, so no later round comes to help: the update that
  // follows a creation has to show the machine.
  answers['machine list'] = [createMachine()];
  await provider?.containerFactory?.create?.({});
  await eventually(() => expect(provider?.containerConnections).toHaveLength(1));
  await extension.deactivate();
  api.stop();
});

test('shows machines also when the list of remote connections never comes', async () => {
  vi.stubEnv('HOME', await createTemporaryFolder());
  // Only these two are faked. setImmediate has to stay real, as the extension starts its
  // background work with it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.unstubAllEnvs();
    vi.useRealTimers();
  });
  const { api } = scriptSystem('darwin', {
    '--version': 'velkor version 6.2.0',
    'connection list': SILENCE,
    'machine list': [createMachine()],
    'machine inspect': [],
  });
  // Without this setting the silent list might not be asked for at all.
  api.changeSetting('velkor.system.connections.remote', true);
  const extension = new VelkorExtension(api.context);
  await extension.activate();
  await vi.waitFor(async () => {
    // Each attempt moves the clock on by ten seconds, so that time limits run out without a real
    // wait. Machines are monitored only after the start of the remote connections has ended, in
    // whatever way.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(api.providers[0]?.containerConnections).toHaveLength(1);
  });
  await extension.deactivate();
  api.stop();
});
