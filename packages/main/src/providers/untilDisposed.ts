import { raceWithEvent } from '../async/raceWithEvent.ts';
import type { RegisteredProvider } from './RegisteredProvider.ts';

/** Fails when the provider goes before the work has ended: its extension has stopped, and nobody else could end it. */
export function untilDisposed<Result>(
  { name, onDidDispose }: Pick<RegisteredProvider, 'name' | 'onDidDispose'>,
  work: Promise<Result> | undefined,
): Promise<Result | undefined> {
  return raceWithEvent(work, onDidDispose, () => new Error(`${name} is no longer there`));
}
