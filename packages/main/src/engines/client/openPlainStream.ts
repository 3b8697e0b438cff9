import type { Socket } from 'node:net';
import { addAbortSignal } from 'node:stream';
import { text } from 'node:stream/consumers';
import { connectToEngine } from '@velkor-desktop/system/connectToEngine';
import { EngineError } from './EngineError.ts';

const HEAD_END = '\r\n\r\n';
const CHUNKED = /^transfer-encoding:.*chunked/im;

/**
 * Asks for a stream in the old HTTP 1.0, in which the answer's body comes as it is. An engine wraps each line of a log by
 * itself otherwise, and taking millions of them out one by one costs more than all the rest. Resolves with nothing where a
 * proxy stands before the engine that answers in the newer form all the same.
 */
export function openPlainStream(
  socketPath: string,
  address: string,
  signal?: AbortSignal,
): Promise<Socket | undefined> {
  const { promise, resolve, reject } = Promise.withResolvers<Socket | undefined>();
  const socket = connectToEngine(socketPath);
  if (signal) addAbortSignal(signal, socket);
  socket.on('error', reject);
  socket.on('close', () => reject(new Error('The engine ended the connection without an answer')));
  socket.write(`GET ${address} HTTP/1.0\r\nHost: localhost\r\n\r\n`);

  let head = Buffer.alloc(0);
  const onData = (chunk: Buffer): void => {
    head = Buffer.concat([head, chunk]);
    const end = head.indexOf(HEAD_END);
    if (end < 0) return;
    socket.off('data', onData);
    socket.pause();
    if (CHUNKED.test(head.toString('latin1', 0, end))) {
      resolve(undefined);
      socket.destroy();
      return;
    }
    const body = head.subarray(end + HEAD_END.length);
    if (body.length > 0) socket.unshift(body);
    const status = Number(head.toString('latin1').split(' ', 2)[1]);
    if (status === 200) resolve(socket);
    else text(socket).then(answer => reject(new EngineError(status, undefined, answer)), reject);
  };
  socket.on('data', onData);
  return promise;
}
