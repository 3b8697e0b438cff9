import { process as programs, provider as providers } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTestExec } from '@velkor-desktop/main/testing/createTestExec';
import { VelkorProgram } from '@velkor-desktop/main/testing/velkorProgram/VelkorProgram';
import { pingEngine } from '@velkor-desktop/system/pingEngine';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { activate, deactivate } from './extension.ts';
import { getLinuxSocketPaths } from './native/getLinuxSocketPaths.ts';

vi.mock('./async/repeat.ts', async importOriginal => {
  const { repeat } = await importOriginal<typeof import('./async/repeat.ts')>();
  return { repeat: ((work, _pause, signal) => repeat(work, 100, signal)) satisfies typeof repeat };
});

const docker = await startDockerEngine();
afterAll(() => docker.dispose());

async function setUp() {
  for (const method of ['log', 'debug', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockReturnValue();
  }
  onTestFinished(() => void vi.restoreAllMocks());
  const velkor = await VelkorProgram.create(docker);
  onTestFinished(() => velkor.dispose());
  const home = await createTemporaryFolder();
  for (const name of ['HOME', 'XDG_RUNTIME_DIR']) vi.stubEnv(name, home);
  onTestFinished(() => void vi.unstubAllEnvs());
  const api = startFakeApi({ extensionId: 'velkor-desktop.velkor' });
  programs.exec = createTestExec({ PATH: velkor.searchPath });
  onTestFinished(async () => {
    await deactivate();
    api.stop();
  });
  const expectProvider = (status: string, connections: Record<string, string>) =>
    eventually(() => {
      const [provider] = api.providers;
      expect(provider?.status).toBe(status);
      const found = provider?.containerConnections.map(({ name, status }) => [name, status()]) ?? [];
      expect(Object.fromEntries(found)).toEqual(connections);
    });
  return { velkor, api, expectProvider };
}

test('connects to the engine of the system once it is installed, and follows it', async () => {
  const { velkor, api, expectProvider } = await setUp();
  await velkor.uninstall();
  const { exec } = await activate(api.context);
  await expectProvider('not-installed', {});
  await eventually(() => expect(api.notifications).toHaveLength(1));

  await velkor.install();
  await expectProvider('ready', { Velkor: 'started' });
  expect(api.providers[0]).toMatchObject({ name: 'Velkor', version: '6.2.0' });
  expect(api.notifications).toEqual([]);
  const { stdout } = await exec(['--version']);
  expect(stdout).toBe('velkor version 6.2.0');

  await velkor.uninstall();
  api.changeSetting('velkor.binary.path', '');
  await expectProvider('not-installed', { Velkor: 'started' });
  await velkor.install();
  await expectProvider('ready', { Velkor: 'started' });

  await velkor.kill();
  await expectProvider('stopped', { Velkor: 'stopped' });
  await expectProvider('ready', { Velkor: 'started' });
  await velkor.kill();
  await expectProvider('stopped', { Velkor: 'stopped' });
  const service = velkor.run('system', 'service', '--time=0').catch(() => undefined);
  await expectProvider('ready', { Velkor: 'started' });
  await velkor.kill();
  await service;
});

test.each(['not-installed', 'unknown'])('connects to an engine whose program is %s', async status => {
  const { velkor, api, expectProvider } = await setUp();
  const service = velkor.run('system', 'service', '--time=0').catch(() => undefined);
  const [socketPath = ''] = getLinuxSocketPaths();
  await eventually(async () => expect(await pingEngine(socketPath, '/_ping')).toBe(true));
  if (status === 'unknown') programs.exec = () => new Promise(() => {});
  else await velkor.uninstall();
  await activate(api.context);
  await expectProvider(status, { Velkor: 'started' });
  await velkor.kill();
  await service;
  await expectProvider(status, { Velkor: 'stopped' });
});

test('stops the machine and the engine that it has started, and then asks no more', async () => {
  const { velkor, api, expectProvider } = await setUp();
  await velkor.run('machine', 'init');
  await activate(api.context);
  await expectProvider('ready', { Velkor: 'started', 'velkor-machine-default': 'stopped' });
  const [provider] = api.providers;
  const socketPath = provider?.containerConnections[0]?.endpoint.socketPath ?? '';
  const log = { log: () => {}, warn: () => {}, error: () => {} };
  providers.getProviderLifecycleContext = () => ({ log });
  await provider?.autostart?.start(log);
  await expectProvider('ready', { Velkor: 'started', 'velkor-machine-default': 'started' });

  await deactivate();
  api.stop();
  expect(JSON.parse(await velkor.run('machine', 'list'))).toMatchObject([{ Running: false }]);
  await eventually(() => expect(pingEngine(socketPath, '/_ping')).rejects.toThrow());
  const { length } = await velkor.calls();
  await new Promise(resolve => setTimeout(resolve, 500));
  expect(await velkor.calls()).toHaveLength(length);
});

test('a machine has a connection as long as it is there', async () => {
  const { velkor, api, expectProvider } = await setUp();
  await activate(api.context);
  await expectProvider('ready', { Velkor: 'started' });
  await velkor.run('machine', 'init', '--now');
  await expectProvider('ready', { Velkor: 'started', 'velkor-machine-default': 'started' });

  const machine = api.providers[0]?.containerConnections[1];
  expect(machine).toMatchObject({ displayName: 'Velkor Machine', vmTypeDisplayName: 'QEMU' });
  expect(await pingEngine(machine?.endpoint.socketPath ?? '', '/_ping')).toBe(true);
  const lines: unknown[] = [];
  const log = { log: (line: unknown) => lines.push(line), warn: () => {}, error: () => {} };
  await machine?.lifecycle?.stop?.({ log });
  await expectProvider('ready', { Velkor: 'started', 'velkor-machine-default': 'stopped' });
  expect(lines.join()).toContain('stopped successfully');

  velkor.change(({ failures }) => {
    failures['machine start'] = 'the disk is full';
  });
  await expect(machine?.lifecycle?.start?.({ log })).rejects.toThrow('the disk is full');
  expect(machine?.error).toContain('the disk is full');
  velkor.change(state => {
    state.failures = {};
  });
  await machine?.lifecycle?.start?.({ log });
  await expectProvider('ready', { Velkor: 'started', 'velkor-machine-default': 'started' });
  expect(machine?.error).toBeUndefined();

  await machine?.lifecycle?.delete?.(log);
  await expectProvider('ready', { Velkor: 'started' });
});
