import type { Condensed } from './condense.ts';

/** What the browser shell gives the script context of a bridge script, and no other. */
export interface BridgeConnection {
  /** Hands a text to the main process. */
  tell(text: string): void;
  /** Called with the messages of the main process, as `decode` takes them. */
  hear?: (messages: (Condensed | string)[]) => void;
  /** Whether the page may show embedded views. */
  readonly showsViews: boolean;
  readonly isFlatpak: boolean;
}

/** With this event the bridge script gives the page's own script context the element that links them. */
export const LINK_EVENT = 'velkor-bridge';

declare global {
  var velkorBridge: BridgeConnection | undefined;
}

export function bridgeConnection(): BridgeConnection | undefined {
  return globalThis.velkorBridge;
}
