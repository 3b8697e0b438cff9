import { Disposable } from '@velkor-desktop/core-api/events/Disposable';

const PAUSE = 5000;
/** Whatever else holds a timer up is shorter. */
const SHORTEST_SLEEP = 10_000;

/** Tells, within seconds, that the computer has slept: its timers stood still, and its clock went on. */
export function onWakeUp(listener: () => void): Disposable {
  let last = Date.now();
  const timer = setInterval(() => {
    const now = Date.now();
    const hasSlept = now - last > PAUSE + SHORTEST_SLEEP;
    last = now;
    if (hasSlept) listener();
  }, PAUSE);
  return Disposable.create(() => clearInterval(timer));
}
