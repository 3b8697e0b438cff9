/*
 * Sends one HTTP request to an extension's backend on a local port and gives back the parsed body.
 * Method and path are checked before anything is connected; then the connection comes from
 * `connectToRelay`, so nothing of the request is written until the relay has proved itself.
 * Failures of the connection, the request and the response all reject the same promise.
 */
import { request } from 'node:http';
import { text } from 'node:stream/consumers';
import type { BackendRequest } from '@velkor-desktop/core-api/bridge/dockerDesktopPage';
import type { BackendAccess } from './BackendFiles.ts';
import { connectToRelay } from './connectToRelay.ts';

const METHODS = ['GET', 'POST', 'PUT', 'PATCH', 'HEAD', 'DELETE', 'OPTIONS', 'TRACE'];

/** Asks the backend of an extension. Answers the body, as the value that it stands for where it is JSON. */
export async function handleExtensionVMServiceRequest(
  access: BackendAccess,
  { url, method, headers, data }: BackendRequest,
): Promise<unknown> {
  // Takes `POST` and `post`, but not `Post`.
  if (!METHODS.some(known => method === known || method === known.toLowerCase())) {
    throw new Error('Invalid method');
  }
  if (!/^\/(?!\/)/.test(url)) throw new Error(`Invalid url ${url}: it has to begin with one slash`);
  const { promise, resolve, reject } = Promise.withResolvers<unknown>();
  const sent = request(
    {
      host: '127.0.0.1',
      port: access.port,
      // Returning nothing makes Node wait for the callback. If the relay is refused, the callback
      // is never called, so the promise has to be rejected here.
      createConnection: (_options, onConnected) => {
        connectToRelay(access).then(socket => onConnected(null, socket), reject);
        return undefined;
      },
      // Pages write blanks and letters of all languages as they are.
      path: url.replaceAll(/[^!-~]+/g, encodeURIComponent),
      method: method.toUpperCase(),
      headers: { ...headers, ...(data !== undefined && { 'Content-Type': 'application/json' }) },
    },
    async response => {
      try {
        const { statusCode = 0, statusMessage } = response;
        const body = await text(response);
        if (statusCode === 401 || statusCode === 403) throw new Error('Unable to get access');
        // Redirects are not followed, so a 302 is a failure too.
        if (statusCode < 200 || statusCode >= 300) throw new Error(statusMessage || `Status ${statusCode}`);
        resolve(parse(body));
      } catch (error: unknown) {
        reject(error);
      }
    },
  );
  sent.on('error', reject);
  // Only `undefined` means no body: `null` is sent as JSON.
  sent.end(data === undefined ? undefined : JSON.stringify(data));
  return promise;
}

/**
 * `12` becomes a number, while plain or empty text stays as it is.
 */
function parse(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return body;
  }
}
