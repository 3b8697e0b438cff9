import { createSubscriber } from 'svelte/reactivity';
import { computeWordInterval } from './computeInterval.ts';
import { humanizeAge } from './humanizeAge.ts';

/** Timers stand still while the computer sleeps: so long after it wakes up, an age may still be that of before. */
const LONGEST_WAIT = 60_000;

/** Like `humanizeAge`, but what shows it is told when the words change. */
export function liveAge(date: Date | string | undefined): string {
  const age = date ? Date.now() - new Date(date).getTime() : Number.NaN;
  if (!Number.isNaN(age)) {
    createSubscriber(update => {
      const timer = setTimeout(update, Math.min(computeWordInterval(age), LONGEST_WAIT));
      return () => clearTimeout(timer);
    })();
  }
  return humanizeAge(date);
}
