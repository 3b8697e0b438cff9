import { get, type IncomingMessage } from 'node:http';
import { json } from 'node:stream/consumers';

/** An engine that takes longer counts as not answering. */
const TIME_LIMIT = 3000;

/** What an engine calls itself, on whichever socket or Windows named pipe it is asked. Nothing when it has no name. */
export async function getEngineId(socketPath: string): Promise<string | undefined> {
  const { promise, resolve, reject } = Promise.withResolvers<IncomingMessage>();
  const options = { socketPath, path: '/info', agent: false, signal: AbortSignal.timeout(TIME_LIMIT) };
  get(options, resolve).on('error', reject);
  const info: unknown = await json(await promise);
  const id = typeof info === 'object' && info && 'ID' in info ? info.ID : undefined;
  return typeof id === 'string' && id ? id : undefined;
}
