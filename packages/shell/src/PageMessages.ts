import type { Page } from './Page.ts';

/** What pages ask and tell the main process. */
export interface PageMessages {
  /** Registers the one answerer of a request channel. What it returns, or throws, is the reply. */
  handle(channel: string, answer: (event: { sender: Page }, ...args: unknown[]) => unknown): void;
  removeHandler(channel: string): void;
  /** Listens to a message without an answer; `event.reply` sends one to the page all the same. */
  on(channel: string, listener: (event: MessageEvent, ...args: unknown[]) => void): unknown;
  removeListener(channel: string, listener: (event: MessageEvent, ...args: unknown[]) => void): unknown;
}

export interface MessageEvent {
  readonly sender: Page;
  reply(channel: string, ...args: unknown[]): void;
}
