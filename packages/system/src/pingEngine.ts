import { get } from 'node:http';

/** An engine that takes longer counts as not answering. */
const TIME_LIMIT = 3000;

/** Asks for a path on a unix socket or Windows named pipe. Tells whether the answer is 200. */
export function pingEngine(socketPath: string, path: string, timeLimit = TIME_LIMIT): Promise<boolean> {
  return new Promise((resolve, reject) => {
    // A connection of its own: a kept one may have died since the last ping.
    const options = { socketPath, path, agent: false, signal: AbortSignal.timeout(timeLimit) };
    get(options, response => {
      response.on('end', () => resolve(response.statusCode === 200));
      response.on('error', reject);
      response.resume();
    }).on('error', reject);
  });
}

/** Whether a ping has failed because nobody answered, other than on a socket that is closed or gone. */
export function isTimeout(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'ABORT_ERR';
}
