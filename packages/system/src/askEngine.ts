import { get, type IncomingMessage } from 'node:http';
import { connectToEngine } from './connectToEngine.ts';

/** An engine that takes longer counts as not answering. */
const TIME_LIMIT = 3000;

/** Asks for a path on a unix socket or Windows named pipe. The limit is for the whole answer. */
export function askEngine(
  socketPath: string,
  path: string,
  timeLimit = TIME_LIMIT,
): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    // A connection of its own: a kept one may have died since the last question.
    const createConnection = () => connectToEngine(socketPath);
    const options = { createConnection, path, signal: AbortSignal.timeout(timeLimit) };
    get(options, resolve).on('error', reject);
  });
}
