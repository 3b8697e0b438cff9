/*
 * Runs the client against an HTTP server on a socket in a temporary folder, so the tests see what
 * really goes over the connection and what the client makes of the answer. `connect` starts a
 * server with one fixed status and body, and hands out the client with the list that the server's
 * handler fills. The operations are awaited one after another, so the list has their order.
 */
import { chmod, chown } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { expect, test } from 'vitest';
import { LibvelkorApiExtension } from './LibvelkorApiExtension.ts';

/** An engine that gives every request the same answer. */
async function connect(status: number, answer: string) {
  const requests: unknown[] = [];
  const path = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(path, async (message, response) => {
    const auth = message.headers['x-registry-auth'];
    // The body is read to its end before the answer goes out, so an entry is complete once the
    // client's promise resolves. The header is added only where it was sent; the other entries
    // stay pairs.
    requests.push([`${message.method} ${message.url}`, await text(message), ...(auth ? [auth] : [])]);
    response.writeHead(status).end(answer);
  });
  return { client: new LibvelkorApiExtension(path), requests };
}

test('requests say what the operations were asked for', async () => {
  const { client, requests } = await connect(200, '{}');
  await client.resolveShortnameImage('registry.example.com/app');
  await client.generateKube(['a/b c', 'd']);
  // False is left out of the address here, while `velkorListImages` below sends its `all=false`.
  await client.pruneAllImages(false);
  await client.pruneAllImages(true);
  await client.removePod('../x', { force: true });
  await client.velkorListImages({ all: false, digests: true, filters: { label: ['a=b'] } });
  await client.velkorPushManifest({ name: 'host/app:1', destination: 'host/app:2' }, { username: 'me' });
  await client.createVolume();
  // The name goes into both the address and the body, but `Env` stays in the body alone, which
  // keeps its values out of the address.
  await client.createContainer({ name: 'web', Env: ['SECRET=1'] });
  const libvelkor = '/v4.2.0/libvelkor';
  expect(requests).toEqual([
    ['GET /v5.0.0/libvelkor/images/registry%2Eexample%2Ecom%2Fapp/resolve', ''],
    [`GET ${libvelkor}/generate/kube?names=a/b%20c&names=d`, ''],
    [`POST ${libvelkor}/images/prune`, ''],
    [`POST ${libvelkor}/images/prune?all=true`, ''],
    [`DELETE ${libvelkor}/pods/../x?force=true`, ''],
    [`GET ${libvelkor}/images/json?all=false&digests=true&filters=%7B%22label%22:%5B%22a%3Db%22%5D%7D`, ''],
    [
      `POST ${libvelkor}/manifests/host%2Fapp%3A1/registry/host%2Fapp%3A2?all=true`,
      '{"all":"true"}',
      btoa('{"username":"me"}'),
    ],
    ['POST /volumes/create', '{}'],
    ['POST /containers/create?name=web', '{"name":"web","Env":["SECRET=1"]}'],
  ]);
});

test('a body that isn’t JSON is answered as text', async () => {
  const { client } = await connect(200, 'kind: Pod\n');
  expect(await client.generateKube(['a'])).toBe('kind: Pod\n');
});

// The space at the end belongs to the message that `EngineError` builds. Status 418 is in no table
// of reasons, hence "unexpected", and its answer isn't JSON, so the text itself is shown. The 409
// has a list in `Errs`, which `startPod` joins without the prefix.
test.each([
  [404, '{"message":"gone"}', '(HTTP code 404) no such pod - gone '],
  [500, '{"error":"broken"}', '(HTTP code 500) server error - broken '],
  [418, 'teapot', '(HTTP code 418) unexpected - teapot '],
  [409, '{"Errs":["first","second"]}', 'first second'],
])('a refusal with %i says why', async (status, answer, message) => {
  const { client } = await connect(status, answer);
  // Compares the whole message; `toThrow` with a string would be content with a part of it.
  await expect(client.startPod('pod')).rejects.toHaveProperty('message', message);
});

test('it is no failure that somebody else was faster, except that nothing can be done to what is gone', async () => {
  const { client: unchanged } = await connect(304, '');
  await unchanged.getContainer('web').start();
  await unchanged.stopPod('pod');
  const { client: gone } = await connect(404, '{"message":"gone"}');
  await expect(gone.getContainer('web').stop()).rejects.toThrow('gone');
  await expect(gone.getContainer('web').remove()).rejects.toThrow('gone');
  await expect(gone.removePod('pod')).rejects.toThrow('gone');
});

// Only root can give a socket away.
test.runIf(process.geteuid?.() === 0)(
  'tells nothing to an engine that another user may have put there',
  async () => {
    const { client, requests } = await connect(200, '{}');
    await chmod(dirname(client.socketPath), 0o777);
    // The test runs as user 0, so any other owner will do; the number needs no account.
    await chown(client.socketPath, 4321, 4321);
    const refusal = 'belongs to another user';
    await expect(client.velkorPushManifest({ name: 'a', destination: 'b' }, {})).rejects.toThrow(refusal);
    await expect(client.attach('web')).rejects.toThrow(refusal);
    await expect(client.openLog('web', {})).rejects.toThrow(refusal);
    // The server would have answered with 200, so the refusals come from the client's side, and
    // before a request has arrived.
    expect(requests).toEqual([]);
  },
);
