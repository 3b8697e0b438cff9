/*
 * Tests the list of registries and their credentials: how they are matched to images, who hears of
 * changes, and when a login is accepted. Tests of the list alone need no server. Those of logins
 * talk to a local registry or to ports where nothing is expected to answer, so failures of
 * certificates and connections are real ones. Each test makes its own `ImageRegistry`, so entries
 * don't pass from one to another.
 */
import { createServer } from 'node:http';
import type { Registry } from '@velkor-desktop/core-api/image-registry';
import { listen } from '@velkor-desktop/testing/listen';
import { TokenRegistry } from '@velkor-desktop/testing/TokenRegistry';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { hashString } from '../crypto/hashString.ts';
import { createTestImageRegistry } from '../testing/createTestImageRegistry.ts';

beforeEach(() => {
  // Skipped registrations and failed credential checks are logged on purpose in these tests.
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  // Vitest runs a function returned from `beforeEach` as cleanup after the test.
  return () => vi.restoreAllMocks();
});

/**
 * The capital letter makes each lookup prove that case doesn't matter in server names.
 */
const entry: Registry = {
  source: 'test',
  serverUrl: 'Registry.example.com',
  username: 'me',
  secret: 'hidden',
};
const velkor = {
  name: 'velkor',
  // The options are spread last, so a `source` among them replaces the empty one. The login used
  // below brings `velkor`, which is how a second creation is recognised as a duplicate.
  create: (options: Omit<Registry, 'source'>) => ({ source: '', ...options }),
};

test('finds the credentials for an image', async () => {
  const { registry } = createTestImageRegistry();
  registry.registerRegistry(entry);
  registry.registerRegistry({ ...entry, serverUrl: 'docker.io', insecure: true });
  const login = { username: 'me', password: 'hidden' };
  const own = { ...login, serveraddress: 'registry.example.com' };
  const hub = { ...login, serveraddress: 'https://index.docker.io/v2/' };
  expect(registry.getAuthconfigForImage('registry.example.com/app')).toEqual(own);
  expect(registry.getAuthconfigForImage('velkor/app')).toEqual(hub);
  // Servers match as a whole: neither a parent domain, a subdomain nor another port gets the
  // credentials.
  for (const server of ['localhost', 'example.com', 'my.registry.example.com', 'registry.example.com:5000']) {
    expect(registry.getAuthconfigForImage(`${server}/app`)).toBeUndefined();
  }
  expect(registry.getAuthconfigForServer('index.docker.io')).toEqual(hub);
  expect(registry.isInsecure('index.docker.io')).toBe(true);
  // `false` skips asking the registries, so nothing goes over the network. The login for
  // `docker.io` appears under two keys, as builds look for it under the longer one.
  expect(await registry.getRegistryConfig(false)).toEqual({
    ...{ 'registry.example.com': login, 'docker.io': login },
    'https://index.docker.io/v1/': login,
  });

  // Scheme, capitals and trailing slash are dropped for the comparison, leaving `localhost:5000`.
  registry.registerRegistry({ ...entry, serverUrl: 'http://Localhost:5000/' });
  expect(registry.getAuthconfigForImage('localhost:5000/app')).toEqual({
    ...login,
    serveraddress: 'localhost:5000',
  });
});

test('tells extensions all of a change, and the page all but the password', () => {
  const { registry, apiSender, telemetry } = createTestImageRegistry();
  const heard = vi.fn();
  registry.onDidRegisterRegistry(heard);
  registry.onDidUnregisterRegistry(heard);
  registry.registerRegistry(entry);
  // The same location, source and user again: this is skipped, so nobody hears of it twice.
  registry.registerRegistry(entry);
  // The user name plays no part in removing, so this removes the entry of `me`. Listeners get the
  // record that was passed in, not the stored one.
  registry.unregisterRegistry({ ...entry, username: 'another' });
  expect(registry.getRegistries()).toEqual([]);
  expect(heard.mock.calls).toEqual([[entry], [{ ...entry, username: 'another' }]]);
  expect(apiSender.sent.map(({ name }) => name)).toEqual(['registry-register', 'registry-unregister']);
  expect(JSON.stringify(apiSender.sent)).not.toContain('hidden');
  const serverUrl = hashString(entry.serverUrl);
  // The total is taken after the change: 1 once the entry is added, 0 once it is gone.
  expect(telemetry.track.mock.calls).toEqual([
    ['registerRegistry', { serverUrl, total: 1 }],
    ['unregisterRegistry', { serverUrl, total: 0 }],
  ]);
});

test('what is disposed late leaves its successor alone', () => {
  const { registry } = createTestImageRegistry();
  const suggestion = { name: 'Example', url: 'registry.example.com' };
  const replaced = [
    registry.registerRegistry(entry),
    registry.suggestRegistry(suggestion),
    registry.registerRegistryProvider(velkor),
  ];
  registry.unregisterRegistry(entry);
  registry.unsuggestRegistry(suggestion);
  // The very same object will do here, because each registration stores a copy of its own.
  // Suggestions and providers are kept as they are and compared by identity, so those below must
  // be new objects for the late disposal to tell them apart.
  registry.registerRegistry(entry);
  registry.suggestRegistry({ ...suggestion });
  registry.registerRegistryProvider({ ...velkor });
  for (const disposable of replaced) disposable.dispose();
  expect(registry.getRegistries()).toEqual([entry]);
  expect(registry.getSuggestedRegistries()).toEqual([suggestion]);
  expect(registry.getProviderNames()).toEqual(['velkor']);
});

test('takes only credentials that the registry takes', async () => {
  // This server's certificate is self-signed, so a login gets through only with `insecure`.
  const remote = await TokenRegistry.start({ isTrusted: false });
  onTestFinished(() => remote.dispose());
  const serverUrl = remote.location;
  const { registry, telemetry } = createTestImageRegistry();
  const login = { source: 'velkor', serverUrl, username: 'reader', secret: 'secret', insecure: true };
  await expect(registry.createRegistry('velkor', login)).rejects.toThrow('Provider velkor not found');
  registry.registerRegistryProvider(velkor);

  const wrong = { ...login, secret: 'wrong' };
  await expect(registry.createRegistry('velkor', wrong)).rejects.toThrow('Wrong Username or Password.');
  // The credentials are right here; without `insecure` the certificate alone makes it fail.
  const verified = registry.createRegistry('velkor', { ...login, insecure: false });
  await expect(verified).rejects.toThrow(`https://${serverUrl}/v2/. Error: Error: self-signed certificate`);
  // Failed attempts are tracked as well, with the error and an unchanged total.
  expect(telemetry.track).toHaveBeenLastCalledWith('createRegistry', {
    serverUrlHash: hashString(serverUrl),
    total: 0,
    error: expect.any(Error),
  });

  // Aborts right after the call has begun, while the registry is still being asked. The
  // credentials may turn out right, but the change must not be made any more.
  const cancelWhileAsked = async (ask: (signal: AbortSignal) => Promise<unknown>) => {
    const cancellation = new AbortController();
    const answer = ask(cancellation.signal);
    cancellation.abort();
    await expect(answer).rejects.toThrow('aborted');
  };
  await cancelWhileAsked(signal => registry.createRegistry('velkor', login, signal));
  // Registering directly checks nothing, so the wrong secret gets in. The update then brings a
  // different secret, which makes it ask the registry and gives the abort a moment to strike.
  registry.registerRegistry(wrong);
  await cancelWhileAsked(signal => registry.updateRegistry(login, signal));
  expect(registry.getRegistries()).toEqual([wrong]);
  registry.unregisterRegistry(wrong);

  await registry.createRegistry('velkor', login);
  await expect(registry.createRegistry('velkor', login)).rejects.toThrow('already exists');
  // A refused update must leave the stored login as it was.
  await expect(registry.updateRegistry(wrong)).rejects.toThrow('Wrong Username or Password.');
  expect(registry.getRegistries()).toEqual([login]);
  // No registry is expected on this port, so the check of this entry fails. It is left out of the
  // result without spoiling the entry that passes.
  registry.registerRegistry({ ...entry, serverUrl: 'localhost:1' });
  expect(await registry.getRegistryConfig()).toEqual({
    [serverUrl]: { username: 'reader', password: 'secret' },
  });
});

test('says what is wrong with a login', async () => {
  const { client } = createTestImageRegistry().registry;
  const check = (location: string, user = 'me', password = 'secret') =>
    client.checkCredentials(location, user, password);
  await expect(check('my registry')).rejects.toThrow('The format of the Registry Location is incorrect.');
  await expect(check('localhost', '')).rejects.toThrow('Username should not be empty.');
  await expect(check('localhost', 'me', '')).rejects.toThrow('Password should not be empty.');
  await expect(check('localhost:2')).rejects.toThrow(
    /^Unable to find auth info for https:\/\/localhost:2\/v2\/\. Error: Error: connect ECONNREFUSED/,
  );
  const open = createServer((_, response) => response.end());
  const address = `localhost:${await listen(open)}`;
  await expect(check(`http://${address}`)).rejects.toThrow('Not a valid registry.');
  await expect(check(address)).rejects.toThrow('The server does not use HTTPS');
});
