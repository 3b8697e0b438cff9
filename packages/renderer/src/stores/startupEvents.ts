import { readable } from 'svelte/store';

/** The page events that tell how far the application's start has come. */
const NAMES = ['system-ready', 'extensions-already-started'] as const;

export type StartupEvent = (typeof NAMES)[number];

const past = new Set<StartupEvent>();

for (const name of NAMES) window.addEventListener(name, () => past.add(name));

/** Those that have been, for who comes later. */
export const pastStartupEvents: ReadonlySet<StartupEvent> = past;

/** Whether all have started, or some take long: what has come by now is what people are to see. */
export const extensionsHaveStarted = readable(false, set => {
  const name: StartupEvent = 'extensions-already-started';
  const follow = (): void => set(true);
  if (past.has(name)) follow();
  window.addEventListener(name, follow);
  return () => window.removeEventListener(name, follow);
});
