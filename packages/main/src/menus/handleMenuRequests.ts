/*
 * Lets the menu registry answer the page's requests for the menus bridge.
 */
import { menus } from '@velkor-desktop/core-api/bridge/menus';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { MenuRegistry } from './MenuRegistry.ts';

export function handleMenuRequests(requests: PageRequests, menuRegistry: MenuRegistry): void {
  requests.answer(menus, menuRegistry);
}
