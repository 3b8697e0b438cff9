/*
 * Puts the line together from parts; those that don't apply are false or undefined, and drop out
 * before the rest is joined with spaces.
 */
import humanizeDuration from 'humanize-duration';
import type { EventFedStoreUpdate } from '../stores/EventFedStore.ts';

/** Tells in one line what an event did to a store. */
export function describeStoreUpdate(update: EventFedStoreUpdate, now: number): string {
  const { name, date, skipped, length = 0, humanDuration } = update;
  // Undefined arguments go first, so that an event with no others gets no empty brackets.
  const args = update.args
    .filter(arg => arg !== undefined)
    .map(arg => (typeof arg === 'string' ? arg : JSON.stringify(arg)));
  return [
    skipped ? 'Skipped event' : `Grab ${length} items from`,
    `'${name}' event`,
    args.length > 0 && `(${args.join(', ')})`,
    `${humanizeDuration(now - date, { largest: 1, round: true })} ago.`,
    humanDuration && `Took ${humanDuration}.`,
    skipped && '(ignoring)',
  ]
    .filter(Boolean)
    .join(' ');
}
