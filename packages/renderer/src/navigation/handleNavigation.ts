/*
 * Turns a request for a page into its route and sends the shared router there.
 */
import type { NavigationRequest } from '@velkor-desktop/core-api/navigation-page';
import { router } from './Router.ts';
import { routeForPage } from './routeForPage.ts';

export function handleNavigation(request: NavigationRequest): void {
  router.goto(routeForPage(request));
}
