import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { NotificationCardOptions } from '@velkor-desktop/core-api/notification';
import type { Container, Newable } from 'inversify';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { PageStreams } from '../ipc/PageStreams.ts';

/** What the steps of the start share. */
export interface Startup {
  readonly container: Container;
  readonly requests: PageRequests;
  readonly streams: PageStreams;
  readonly onConfigurationReady: (registry: IConfigurationRegistry) => void;
  /** Settles when the application menu has all its entries. */
  readonly applicationMenu: Promise<void>;
  /** What the user is to be told once there is something that can tell it. */
  readonly notifications: NotificationCardOptions[];
  /** Registers what must be waited for before the application ends; the last registered runs first. */
  onQuit(dispose: () => Promise<unknown>): void;
}

export type StartupStep = (startup: Startup) => void | Promise<void>;

/** Creates a service, with all that it needs, and sets it going. Waits when that takes time. */
export function start<Service>(
  service: Newable<Service>,
  init?: (service: Service, startup: Startup) => unknown,
): StartupStep {
  return async startup => {
    const instance = await startup.container.getAsync(service);
    await init?.(instance, startup);
  };
}
