import type { RouteMeta } from '../navigation/Route.ts';

const SCREENS = ['installed', 'catalog', 'development'] as const;

/** A tab of the extensions page. */
export type ExtensionsTab = (typeof SCREENS)[number];

export function parseExtensionsRouteQuery({ query }: Pick<RouteMeta, 'query'>): {
  searchTerm: string;
  screen: ExtensionsTab;
} {
  return {
    searchTerm: query.searchTerm ?? '',
    screen: SCREENS.find(screen => screen === query.screen) ?? 'installed',
  };
}
