/*
 * Builds the two navigation entries for extensions: a plain link, and a group that gathers the
 * pages of the extensions. Both stores are mapped to pairs of an entry for the bar and a
 * destination for the command palette, and the group's functions pick the half they need. The
 * pairs are made anew when a store changes, so nobody should hold on to a single item.
 */
import { faPuzzlePiece } from '@fortawesome/free-solid-svg-icons';
import type { ContributionInfo } from '@velkor-desktop/core-api/contribution-info';
import { NavigationPage } from '@velkor-desktop/core-api/navigation-page';
import type { WebviewInfo } from '@velkor-desktop/core-api/webview-info';
import { derived, fromStore } from 'svelte/store';
import { contributions } from '../../../extensions/contributions.ts';
import ExtensionsIcon from '../../../icons/ExtensionsIcon.svelte';
import { buildRoute } from '../../../navigation/buildRoute.ts';
import { webviews } from '../../../webviews/webviews.ts';
import type { NavigationEntry, NavigationIcon } from '../NavigationEntry.ts';
import { createNavigationEntry } from './createNavigationEntry.ts';

/**
 * Both entries bear this name, and the registry looks for the first of them to place the
 * Kubernetes entry before it.
 */
export const EXTENSIONS = 'Extensions';
const LINK = '/extensions';

/** The page of all extensions, and the pages that extensions have themselves. */
export function createExtensionEntries(): NavigationEntry[] {
  const icon = { iconComponent: ExtensionsIcon };
  const contributed = fromStore(derived(contributions, list => list.map(createContributionEntry)));
  const views = fromStore(derived(webviews, list => list.map(createWebviewEntry)));
  return [
    createNavigationEntry({ name: EXTENSIONS, icon, link: LINK }),
    createNavigationEntry({
      name: EXTENSIONS,
      icon,
      link: LINK,
      type: 'group',
      items: () => [...contributed.current, ...views.current].map(({ entry }) => entry),
      // The group offers the destinations of its items, which have none themselves. Here the
      // webviews come first, in the bar the contributions.
      destinations: () => [...views.current, ...contributed.current].map(({ destination }) => destination),
    }),
  ];
}

function createContributionEntry({ name, icon: iconImage }: ContributionInfo) {
  const icon = { iconImage };
  return {
    entry: createNavigationEntry({ name, icon, link: buildRoute('/contribs/:name', { name }) }),
    destination: {
      page: NavigationPage.CONTRIBUTION,
      parameters: { name },
      icon,
      name: `${EXTENSIONS}: ${name}`,
    },
  };
}

function createWebviewEntry({ id, name, icon: iconImage }: WebviewInfo) {
  // A webview without an icon gets the puzzle piece.
  const icon: NavigationIcon = iconImage
    ? { iconImage }
    : { faIcon: { definition: faPuzzlePiece, size: '1.5x' } };
  return {
    entry: createNavigationEntry({ name, icon, link: buildRoute('/webviews/:id', { id }) }),
    destination: { page: NavigationPage.WEBVIEW, parameters: { id }, icon, name: `${EXTENSIONS}: ${name}` },
  };
}
