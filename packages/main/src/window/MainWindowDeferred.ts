import type { Window } from '@velkor-desktop/shell/Window';

/** Holds a promise of the main window: bare, the container would wait for it before it creates who asks for it. */
export interface MainWindowDeferred {
  readonly promise: Promise<Window>;
}

/** Under this symbol the container holds the `MainWindowDeferred`. */
export const MainWindowDeferred = Symbol.for('MainWindowDeferred');
