import { createSubscriber } from 'svelte/reactivity';
import { computeWordInterval } from './computeInterval.ts';
import { humanizeAge } from './humanizeAge.ts';

/** Like `humanizeAge`, but what shows it is told when the words change. */
export function liveAge(date: Date | string | undefined): string {
  const age = date ? Date.now() - new Date(date).getTime() : Number.NaN;
  if (!Number.isNaN(age)) {
    createSubscriber(update => {
      const timer = setTimeout(update, computeWordInterval(age));
      return () => clearTimeout(timer);
    })();
  }
  return humanizeAge(date);
}
