import { json } from 'node:stream/consumers';
import { askEngine } from './askEngine.ts';

/** What an engine calls itself, on whichever socket or Windows named pipe it is asked. Nothing when it has no name. */
export async function askEngineId(socketPath: string): Promise<string | undefined> {
  const info: unknown = await json(await askEngine(socketPath, '/info'));
  const id = typeof info === 'object' && info && 'ID' in info ? info.ID : undefined;
  return typeof id === 'string' && id ? id : undefined;
}
