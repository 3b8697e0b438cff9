/*
 * Declares what the bridge script puts on `window`, so that calls such as `window.listVolumes` are
 * type-checked. The imports make this a module, which is why the additions need `declare global`.
 */
import type { PageFunctions } from '@velkor-desktop/core-api/bridge/areas';
import type { BridgeEvents } from '@velkor-desktop/core-api/bridge/bridgeEvents';
import type { PageEvents } from '@velkor-desktop/core-api/bridge/events';

declare global {
  interface ReceivedEvents extends PageEvents, BridgeEvents {}

  /** What the bridge script gives the page. */
  interface Window extends PageFunctions {
    readonly events: {
      /**
       * The event's name decides the type of `data`, which is the first entry of that event's
       * arguments.
       */
      receive<Name extends keyof ReceivedEvents>(
        name: Name,
        listener: (data: ReceivedEvents[Name][0]) => void,
      ): { dispose(): void };
    };
  }
}
