import type { RouteMeta } from '../navigation/Route.ts';

const SCREENS = ['installed', 'catalog', 'development'] as const;

/** A tab of the extensions page. */
export type ExtensionsTab = (typeof SCREENS)[number];

/** What an address says of the page; nothing when it leads to the page as it was left. */
export function parseExtensionsRouteQuery({ query }: Pick<RouteMeta, 'query'>): {
  searchTerm?: string;
  screen?: ExtensionsTab;
} {
  const { searchTerm, screen } = query;
  if (searchTerm === undefined && screen === undefined) return {};
  return { searchTerm: searchTerm ?? '', screen: SCREENS.find(name => name === screen) ?? 'installed' };
}
