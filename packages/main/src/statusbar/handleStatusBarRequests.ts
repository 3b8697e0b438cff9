/*
 * Lets the two registries of the status bar answer the page's requests.
 */
import { statusBar } from '@velkor-desktop/core-api/bridge/statusBar';
import { statusBarPins } from '@velkor-desktop/core-api/bridge/statusBarPins';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { PinRegistry } from './PinRegistry.ts';
import type { StatusBarRegistry } from './StatusBarRegistry.ts';

export function handleStatusBarRequests(
  requests: PageRequests,
  statusBarRegistry: StatusBarRegistry,
  pinRegistry: PinRegistry,
): void {
  requests.answer(statusBar, statusBarRegistry);
  requests.answer(statusBarPins, pinRegistry, {
    // These requests have other names than the registry's methods, so each is mapped. The arrow
    // functions call the methods on pinRegistry itself, which its private fields require.
    getStatusBarPinOptions: () => pinRegistry.getOptions(),
    pinStatusBar: (providerId: string) => pinRegistry.pin(providerId),
    unpinStatusBar: (providerId: string) => pinRegistry.unpin(providerId),
  });
}
