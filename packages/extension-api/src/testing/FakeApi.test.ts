/*
 * Checks the fake API from an extension's side: the tests call the imported namespaces as an
 * extension would, and use the fake to stop the extension, change settings, fire events and read
 * calls. Together they cover registrations, events and replaced functions.
 */
import {
  commands,
  configuration,
  containerEngine,
  Disposable,
  process,
  provider,
  registry,
  window,
} from '@velkor-desktop/api';
import { beforeEach, expect, test } from 'vitest';
import { startFakeApi } from './api.ts';
import type { FakeApi } from './FakeApi.ts';

let fake: FakeApi;

beforeEach(() => {
  fake = startFakeApi({ configuration: { 'docker.config': '/old' } });
});

test('forgets what the extension registered when it stops', async () => {
  const docker = provider.createProvider({ id: 'docker', name: 'Docker', status: 'started' });
  commands.registerCommand('docker.greet', (name: string) => `Hello ${name}`);
  expect(await commands.executeCommand('docker.greet', 'you')).toBe('Hello you');
  expect(fake.providers).toEqual([docker]);

  // The test disposes nothing itself. Stopping empties the context's subscriptions, and the
  // provider and the command must both go with them.
  fake.stop();
  expect(fake.providers).toEqual([]);
  await expect(commands.executeCommand('docker.greet')).rejects.toThrow('Unknown command: docker.greet');
});

test('tells of changed settings and of registries, but not those who have unsubscribed', () => {
  const heard: unknown[] = [];
  const subscriptions: Disposable[] = [];
  configuration.onDidChangeConfiguration(
    event => heard.push(event.affectsConfiguration('docker'), event.affectsConfiguration('kind')),
    undefined,
    subscriptions,
  );
  registry.onDidRegisterRegistry(({ serverUrl }) => heard.push(serverUrl), undefined, subscriptions);

  // Taken before the change on purpose: the object looks values up at each call, so it must give
  // the new one.
  const settings = configuration.getConfiguration('docker');
  fake.changeSetting('docker.config', '/new');
  expect(settings.get('config')).toBe('/new');
  fake.fire('registry.onDidRegisterRegistry', {
    source: 'velkor',
    serverUrl: 'registry.example.com',
    username: 'u',
    secret: 's',
  });
  // One change gives two entries, as docker.config begins with docker but not with kind; the
  // registry adds the third.
  expect(heard).toEqual([true, false, 'registry.example.com']);

  Disposable.from(...subscriptions).dispose();
  fake.changeSetting('docker.config', '/newer');
  expect(heard).toHaveLength(3);
});

test('answers what the test says, and keeps every call', async () => {
  await expect(containerEngine.listContainers()).rejects.toThrow(
    'containerEngine.listContainers has no answer',
  );
  process.exec = async command => ({ command, stdout: 'Docker version 29.0.0', stderr: '' });
  window.showWarningMessage = async () => 'Yes';
  expect((await process.exec('docker', ['--version'])).stdout).toBe('Docker version 29.0.0');
  expect(await window.showWarningMessage('Sure?', 'Yes', 'No')).toBe('Yes');
  // The assigned functions run inside the recording wrapper, so their calls are kept too, with the
  // arguments as given.
  expect(fake.callsOf('process.exec')).toEqual([['docker', ['--version']]]);
  expect(fake.callsOf('window.showWarningMessage')).toEqual([['Sure?', 'Yes', 'No']]);
});
