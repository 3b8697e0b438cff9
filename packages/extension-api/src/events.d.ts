export type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
export type { Event } from '@velkor-desktop/core-api/events/EventEmitter';

/** Anything that can be given back. */
export interface DisposableLike {
  dispose(): unknown;
}
