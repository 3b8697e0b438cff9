import { chmod, mkdir, readFile, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { type FakeApiOptions, startFakeApi } from '@velkor-desktop/api/testing';
import { proxy } from '@velkor-desktop/api/testing/module';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, test, vi } from 'vitest';
import { VelkorConfigurationImpl } from './VelkorConfigurationImpl.ts';

beforeEach(() => () => vi.unstubAllEnvs());

async function setUp({ content, ...options }: FakeApiOptions & { content?: string } = {}) {
  const home = await createTemporaryFolder();
  vi.stubEnv('HOME', home);
  vi.stubEnv('XDG_CONFIG_HOME', '');
  const api = startFakeApi(options);
  const configuration = new VelkorConfigurationImpl(api.context, {
    list: async () => [],
    run: async () => '',
  });
  const path = join(home, '.config/containers/containers.conf');
  expect(configuration.getContainersFileLocation()).toBe(path);
  if (content !== undefined) {
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, content);
  }
  await configuration.init();
  return { api, configuration, path, read: () => readFile(path, 'utf-8') };
}

const USERS_FILE = `# Mine
[engine]
env = ["HTTP_PROXY=mine", "https_proxy=old", "A=1"] # the office's

[machine]
memory = 4096
provider = "qemu" # slow

[other]
x = 1.0
`;

test('changes just its own values in the user’s file', async () => {
  const { configuration, path, read } = await setUp({ content: USERS_FILE });
  await chmod(path, 0o640);
  await Promise.all([
    configuration.updateProxySettings({ httpProxy: 'http://me:secret@proxy:1', noProxy: 'a,b' }),
    configuration.updateRosettaSetting(false),
    configuration.updateMachineProviderSettings('libkrun'),
  ]);
  const changed = USERS_FILE.replace('"https_proxy=old", "A=1"', () => {
    return '"A=1", "http_proxy=http://me:secret@proxy:1", "no_proxy=a,b"';
  }).replace('"qemu" # slow', '"libkrun" # slow\nrosetta = false');
  expect(await read()).toBe(changed);
  expect(await configuration.isRosettaEnabled()).toBe(false);
  expect((await stat(path)).mode & 0o777).toBe(0o640);

  await configuration.updateMachineProviderSettings('applehv');
  expect(await read()).not.toContain('provider');
  const { ino } = await stat(path);
  await configuration.updateMachineProviderSettings('applehv');
  await configuration.updateRosettaSetting(false);
  expect((await stat(path)).ino).toBe(ino);
});

test('follows the application’s proxy', async () => {
  const { api, path, read } = await setUp();
  await proxy.setProxy({ httpProxy: 'http://a', httpsProxy: 'http://b', noProxy: 'c' });
  await vi.waitFor(async () =>
    expect(await read()).toContain('env = ["http_proxy=http://a", "https_proxy=http://b", "no_proxy=c"]'),
  );
  expect((await stat(path)).mode & 0o777).toBe(0o600);
  api.fire('proxy.onDidStateChange', false);
  await vi.waitFor(async () => expect(await read()).toContain('env = []'));
});

test('Rosetta follows the setting on macOS', async () => {
  const { api, configuration, read } = await setUp({ platform: 'darwin' });
  expect(await configuration.isRosettaEnabled()).toBe(true);
  await configuration.updateMachineProviderSettings('applehv');
  await expect(read()).rejects.toThrow('ENOENT');
  api.changeSetting('velkor.setting.rosetta', false);
  await vi.waitFor(async () => expect(await read()).toContain('[machine]\nrosetta = false'));
});

test.each(['[engine', '[engine]\nenv = "A=1"\n'])(
  'never writes over what it can’t read: %j',
  async content => {
    const { configuration, read } = await setUp({ content });
    await expect(configuration.updateProxySettings({ httpProxy: 'http://a' })).rejects.toThrow(
      'containers.conf',
    );
    expect(await read()).toBe(content);
  },
);
