import type { NavigationSearchEntryInfo } from '../navigation-route.ts';
import { area } from './area.ts';
import type { Envelope } from './envelope.ts';
import { request } from './operation.ts';

type RouteCall = [routeId: string, ...args: unknown[]];
type HistoryEntry = [extensionId: string, entryId: string];

export const navigation = area('navigation', {
  /** Runs the route's command with the arguments. */
  navigateToRoute: request<RouteCall, Envelope, RouteCall, unknown>({ reply: 'enveloped' }),
  navigateToExtensionHistoryEntry: request<HistoryEntry, Envelope<void>, HistoryEntry, void>({
    name: 'navigateToHistoryEntry',
    reply: 'enveloped',
  }),
  /** The routes of extensions that the command palette finds. */
  getSearchableNavigationRoutes: request<[], NavigationSearchEntryInfo[]>('getSearchableRoutes'),
});
