/*
 * Sends requests to real servers on local ports. One is an HTTP backend that tells what it was
 * asked; the other is a plain socket server in the place of a stranger that has the backend's
 * port.
 */
import { createServer } from 'node:http';
import { createServer as createPlainServer } from 'node:net';
import { text } from 'node:stream/consumers';
import { listen } from '@velkor-desktop/testing/listen';
import { expect, test } from 'vitest';
import { handleExtensionVMServiceRequest } from './handleExtensionVMServiceRequest.ts';

test('asks the backend, and answers what it says', async () => {
  const server = createServer(async (request, response) => {
    const { url = '', method, headers } = request;
    const body = await text(request);
    // The path chooses the status: `/403` gives 403, while `/` gives 0 and `/text` no number, so
    // both fall back to 200.
    response.statusCode = Number(url.slice(1)) || 200;
    response.end(
      url.startsWith('/text')
        ? `plain ${url}`
        : JSON.stringify({ method, type: headers['content-type'], body }),
    );
  });
  // Without a key, the request goes out with no exchange before it.
  const access = { port: await listen(server) };

  const data = { a: [1] };
  expect(await handleExtensionVMServiceRequest(access, { url: '/', method: 'post', data })).toEqual({
    method: 'POST',
    type: 'application/json',
    body: '{"a":[1]}',
  });
  // The blank and the letter get encoded, but `%20` is not encoded twice.
  const plain = await handleExtensionVMServiceRequest(access, { url: '/text?a=b c%20é', method: 'GET' });
  expect(plain).toBe('plain /text?a=b%20c%20%C3%A9');
  for (const [url, method, reason] of [
    ['/403', 'GET', 'Unable to get access'],
    ['/500', 'GET', 'Internal Server Error'],
    ['/', 'CONNECT', 'Invalid method'],
    ['//other.example/', 'GET', 'Invalid url //other.example/'],
    ['other', 'GET', 'Invalid url other'],
  ] as const) {
    await expect(handleExtensionVMServiceRequest(access, { url, method })).rejects.toThrow(reason);
  }
});

test('tells another program that has the port neither the key nor the request', async () => {
  let heard = '';
  const stranger = createPlainServer(socket => {
    socket.on('data', data => {
      heard += data;
      // Ends with a line break, so the wait for the relay's answer is over and the wrong answer is
      // noticed.
      socket.write('HTTP/1.1 200 OK\r\n\r\n');
    });
  });
  const port = await listen(stranger);
  const asked = handleExtensionVMServiceRequest({ port, key: 'secret' }, { url: '/private', method: 'GET' });
  await expect(asked).rejects.toThrow(`Port ${port} doesn't lead to the extension's backend`);
  // All it may hear is the random question.
  expect(heard).not.toMatch(/secret|private/);
});
