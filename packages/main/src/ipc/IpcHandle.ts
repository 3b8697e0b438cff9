import type { Page } from '@velkor-desktop/shell/Page';

/**
 * Registers the one answerer of a request channel. The handler gets the page that asks, then the request's arguments; what
 * it returns, or throws, reaches the page in the reply envelope.
 */
export type IpcHandle = (channel: string, handler: (sender: Page, ...args: unknown[]) => unknown) => void;

/** Under this symbol the container holds the `IpcHandle`. */
export const IpcHandleType = Symbol.for('IpcHandle');
