import { text } from 'node:stream/consumers';
import { askEngine } from './askEngine.ts';

/** Asks for a path on a unix socket or Windows named pipe. Tells whether the answer is 200. */
export async function pingEngine(socketPath: string, path: string, timeLimit?: number): Promise<boolean> {
  const response = await askEngine(socketPath, path, timeLimit);
  await text(response);
  return response.statusCode === 200;
}

/** Whether a ping has failed because nobody answered, other than on a socket that is closed or gone. */
export function isTimeout(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'ABORT_ERR';
}
