/*
 * Gives an entry of the history a name and an icon. A state of an extension is named after the
 * extension and its label; any other entry goes by its address, which is compared with two fixed
 * cases, then the navigation, then the settings. If nothing matches, the name is made from the
 * parts of the address alone.
 */
import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';
import type { IconType } from '@velkor-desktop/ui';
import DashboardIcon from '../../icons/DashboardIcon.svelte';
import SettingsIcon from '../../icons/SettingsIcon.svelte';
import { isRouteWithin } from '../../navigation/isRouteWithin.ts';
import { decodeSegment } from '../../navigation/routeSegment.ts';
import { settingsNavigationItems } from '../../preferences/settingsNavigationItems.ts';
import { capitalizeFirst } from '../../text/capitalizeFirst.ts';
import type { NavigationEntry } from '../navigationBar/NavigationEntry.ts';
import { navigationIconType } from '../navigationBar/navigationIconType.ts';
import type { HistoryEntry } from './NavigationHistory.svelte.ts';

export interface HistoryLabel {
  name: string;
  icon?: IconType;
}

interface Named {
  navigation: readonly NavigationEntry[];
  extensions: readonly ExtensionInfo[];
}

/**
 * The three dots come on top of the length, so a cut label has 27 characters.
 */
const LABEL_LENGTH = 24;
const NAME_LENGTH = 20;

/** How an entry of the history is called, after where the navigation bar and the settings lead. */
export function historyEntryLabel({ url, extensionEntry }: HistoryEntry, named: Named): HistoryLabel {
  if (!extensionEntry) return routeLabel(url, named.navigation);
  const label = cut(extensionEntry.label, LABEL_LENGTH);
  const extension = named.extensions.find(({ id }) => id === extensionEntry.extensionId);
  if (!extension) return { name: label };
  return {
    name: join([cut(extension.displayName, LABEL_LENGTH), label]),
    icon: extension.icon,
  };
}

export function routeLabel(url: string, navigation: readonly NavigationEntry[]): HistoryLabel {
  const path = pathOf(url);
  if (path === '/') return { name: 'Dashboard', icon: DashboardIcon };
  // Decided before the searches below, so no entry or item found there can rename these pages.
  if (path.startsWith('/preferences/default/')) {
    return { name: 'Preferences', icon: SettingsIcon };
  }

  const found = findEntry(path, navigation);
  if (found) return { name: routeTitle(url, found.breadcrumb), icon: found.icon };

  const item = settingsNavigationItems.find(({ href }) => isRouteWithin(path, href));
  if (item) return { name: item.title, icon: item.icon };
  return { name: routeTitle(url) };
}

/** @param breadcrumb the names of the navigation entries that lead there */
export function routeTitle(url: string, breadcrumb: readonly string[] = []): string {
  const parts = pathOf(url)
    .split('/')
    .filter(part => part !== '');
  // The address / has no parts, and so is titled Dashboard.
  const [area = 'dashboard', second = ''] = parts;
  const isKubernetes = area === 'kubernetes';
  // Where in the path the object is named, and how many parts one with a tab has.
  const [position, lengthWithTab] = isKubernetes
    ? [2, 5]
    : ['velkor', 'details'].includes(second) && parts.length > 2
      ? [2, 4]
      : [1, 3];
  const name = parts[position];
  const top = breadcrumb.length > 0 ? breadcrumb : [capitalizeFirst(isKubernetes && name ? second : area)];
  if (name === undefined) return join(top);
  const tab = parts.length >= lengthWithTab ? [capitalizeFirst(parts.at(-1) ?? '')] : [];
  // Decoded only after the path was split, so that an escaped slash stays within the name, and
  // before the cut, which could otherwise break an escape in two.
  return join([...top, cut(decodeSegment(name), NAME_LENGTH), ...tab]);
}

function findEntry(
  path: string,
  entries: readonly NavigationEntry[],
  parents: readonly string[] = [],
): { breadcrumb: string[]; icon?: IconType } | undefined {
  for (const { name, link, icon, items = [] } of entries) {
    const breadcrumb = [...parents, name];
    // What lies below is searched first: /kubernetes/deployments/web is also within /kubernetes,
    // which would win with the shorter breadcrumb if it were asked before its items.
    const found = findEntry(path, items, breadcrumb);
    if (found) return found;
    if (isRouteWithin(path, link)) return { breadcrumb, icon: icon && navigationIconType(icon) };
  }
  return undefined;
}

function pathOf(url: string): string {
  // A query may hold slashes, which would be taken for parts of the path:
  // /extensions?screen=catalog/x has only one.
  return url.replace(/\?.*$/s, '');
}

function cut(text: string, length: number): string {
  return text.length > length ? `${text.slice(0, length)}...` : text;
}

function join(parts: readonly string[]): string {
  return parts.join(' → ');
}
