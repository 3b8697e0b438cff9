/** The page events that tell how far the application's start has come. */
const NAMES = ['system-ready', 'extensions-already-started'] as const;

export type StartupEvent = (typeof NAMES)[number];

const past = new Set<StartupEvent>();

for (const name of NAMES) window.addEventListener(name, () => past.add(name));

/** Those that have been, for who comes later. */
export const pastStartupEvents: ReadonlySet<StartupEvent> = past;
