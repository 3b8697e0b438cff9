import type { MessageEvent } from '@velkor-desktop/shell/PageMessages';

/** Listens to a page's messages that expect no reply; `event.reply` answers the page all the same, without an envelope. */
export type OneWayRequestRegistrar = (
  channel: string,
  listener: (event: MessageEvent, ...args: unknown[]) => void,
) => void;

/** Under this symbol the container holds the `OneWayRequestRegistrar`. */
export const OneWayRequestRegistrar = Symbol.for('OneWayRequestRegistrar');
