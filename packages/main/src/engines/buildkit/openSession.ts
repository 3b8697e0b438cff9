import { Duplex } from 'node:stream';
import { connectToEngine } from '@velkor-desktop/system/connectToEngine';
import type { EngineClient } from '../client/EngineClient.ts';
import { EngineError } from '../client/EngineError.ts';
import { readMessage, writeMessage } from './protocolBuffers.ts';
import { frame, readMessages } from './serveCalls.ts';

/** Opens a connection on which the engine asks for what it needs in a build, by the calls that are named. */
export async function openSession(
  engine: EngineClient,
  id: string,
  name: string,
  calls: string[],
): Promise<Duplex> {
  const headers = {
    'X-Docker-Expose-Session-Uuid': id,
    'X-Docker-Expose-Session-Name': name,
    'X-Docker-Expose-Session-Sharedkey': name,
    'X-Docker-Expose-Session-Grpc-Method': calls,
  };
  try {
    return await engine.openBuildSession(headers);
  } catch (error: unknown) {
    if (!(error instanceof EngineError && error.statusCode === 404)) throw error;
    return openInCall(engine.socketPath, headers, error);
  }
}

/** Where engines have no connection for it any more, the messages of a call carry what would go over that. */
async function openInCall(
  socketPath: string,
  headers: Record<string, string | string[]>,
  refusal: EngineError,
): Promise<Duplex> {
  // Slow to load: the first screen would wait for it.
  const { connect } = await import('node:http2');
  const client = connect('http://localhost', { createConnection: () => connectToEngine(socketPath) });
  const { promise: isReady, resolve, reject } = Promise.withResolvers<void>();
  client.on('remoteSettings', () => resolve());
  // Each failure closes it, also that of an engine which doesn't know HTTP/2.
  client.on('error', () => {});
  client.on('close', () => reject(refusal));
  await isReady;

  const call = client.request({
    ':method': 'POST',
    ':path': '/moby.buildkit.v1.Control/Session',
    'content-type': 'application/grpc',
    te: 'trailers',
    ...headers,
  });
  const connection = new Duplex({
    // All comes by itself: the connection within has limits of its own for what may wait.
    read: () => {},
    write: (chunk, _encoding, done) => call.write(frame(writeMessage({ 1: chunk })), done),
    final: done => call.end(done),
    destroy: (error, done) => {
      client.destroy();
      done(error);
    },
  });
  const relay = async (): Promise<void> => {
    for await (const messages of readMessages(call)) {
      for (const message of messages) connection.push(readMessage(message).get(1));
    }
  };
  // Who uses the connection hears of its failure; when nobody does, it must not end the application.
  connection.on('error', () => {});
  // However the call ends, the build's answer tells why, as when a socket closes.
  relay()
    .catch(() => {})
    .finally(() => connection.destroy());
  return connection;
}
