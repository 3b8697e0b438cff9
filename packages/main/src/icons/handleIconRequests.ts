/*
 * Answers the page's request for icons; the fonts are read again at each request, so icons
 * registered since then are included.
 */
import { icons } from '@velkor-desktop/core-api/bridge/icons';
import type { PageRequests } from '../ipc/PageRequests.ts';
import { embedFonts } from './embedFonts.ts';
import type { IconRegistry } from './IconRegistry.ts';

export function handleIconRequests(requests: PageRequests, iconRegistry: IconRegistry): void {
  requests.answer(icons, { listIcons: () => embedFonts(iconRegistry.listIcons()) });
}
