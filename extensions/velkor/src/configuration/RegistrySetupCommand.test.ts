/*
 * Drives the set-up command as a user would, with scripted picks and texts, and checks what ends
 * up in a real file in a temporary home folder. Each test starts with a fresh fake API and
 * configuration, whose `init` registers the command that `configure` then executes.
 */
import { type FakeApi, startFakeApi } from '@velkor-desktop/api/testing';
import { commands, window } from '@velkor-desktop/api/testing/module';
import { changeFile } from '@velkor-desktop/system/changeFile';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, test, vi } from 'vitest';
import { RegistryConfigurationImpl } from './RegistryConfigurationImpl.ts';

let api: FakeApi;
let configuration: RegistryConfigurationImpl;

beforeEach(async () => {
  // Set before anything asks for the file's path, so that the real home folder stays untouched.
  vi.stubEnv('HOME', await createTemporaryFolder());
  api = startFakeApi();
  configuration = new RegistryConfigurationImpl({ list: async () => [], run: async () => '' });
  await configuration.init();
  return () => vi.unstubAllEnvs();
});

/** Runs the command; the user picks the items with these labels, and then answers the boxes with these texts. */
async function configure(
  labels: string[],
  texts: (string | undefined | Promise<string>)[] = [],
): Promise<void> {
  // Labels are compared by their end, which skips the icons of the actions. When the labels are
  // used up nothing matches, and the undefined result ends the command like a closed list.
  window.showQuickPick = async (items: unknown) => {
    const label = labels.shift();
    return Array.isArray(items) ? items.find(item => item.label.endsWith(label)) : undefined;
  };
  window.showInputBox = async () => texts.shift();
  await commands.executeCommand('velkor.setupRegistry');
}

const registries = async () => (await configuration.readRegistriesConfContent()).registry;

test('adds a registry, gives it a mirror and takes that away again', async () => {
  const add = 'Add registry configuration';
  // Three rounds: the first text names the registry, the second its mirror, and the last pick ends
  // the loop.
  await configure([add, 'a.example.com', 'End configuring registries'], ['a.example.com', 'm.example.com']);
  expect(await registries()).toEqual([
    { location: 'a.example.com', mirror: [{ location: 'm.example.com' }] },
  ]);
  const [items] = api.callsOf('window.showQuickPick').at(-1) ?? [];
  expect(items).toMatchObject([{ description: 'mirroring: [m.example.com]' }, {}, {}]);

  // A dismissed box gives undefined and changes nothing, whereas an emptied one takes the mirror
  // away.
  await configure(['a.example.com'], [undefined]);
  expect(await registries()).toHaveProperty('0.mirror');
  await configure(['a.example.com'], ['']);
  expect(await registries()).toEqual([{ location: 'a.example.com' }]);
});

test('keeps what other programs write while the user thinks', async () => {
  await configuration.changeRegistriesConfContent(({ registry }) => registry.push({ location: 'a' }));
  const answer = Promise.withResolvers<string>();
  const configured = configure(['a'], [answer.promise]);
  // Waits until the box is open, so the command has read the file before `b` is added.
  await vi.waitFor(() => expect(api.callsOf('window.showInputBox')).toHaveLength(1));
  await configuration.changeRegistriesConfContent(({ registry }) => registry.push({ location: 'b' }));
  answer.resolve('m');
  await configured;
  // `b` survives because the mirror is put into the content at the time of the answer, not into
  // what was read before.
  expect(await registries()).toEqual([{ location: 'a', mirror: [{ location: 'm' }] }, { location: 'b' }]);
});

test('fails when the file can’t be read, which whoever runs the command tells', async () => {
  const path = configuration.getRegistryConfFilePath();
  // An unfinished table header is not valid TOML.
  await changeFile(path, () => '[[registry');
  await expect(configure([])).rejects.toThrow(`${path} can't be read`);
});
