/*
 * Turns navigation destinations, extension routes, commands and documents into items of one shape,
 * so that the palette can list, search, open and record them alike. Building an item has no effect
 * outside it: navigation, calls through `window` and hashing wait until its `open` or `describe`
 * is called.
 */
import { faBookOpen, faGraduationCap } from '@fortawesome/free-solid-svg-icons';
import { unwrap } from '@velkor-desktop/core-api/bridge/envelope';
import type { CommandPaletteEntry } from '@velkor-desktop/core-api/command-info';
import type { DocumentationInfo } from '@velkor-desktop/core-api/documentation-info';
import type { NavigationSearchEntryInfo } from '@velkor-desktop/core-api/navigation-route';
import { tick } from 'svelte';
import TerminalIcon from '../../icons/TerminalIcon.svelte';
import { handleNavigation } from '../../navigation/handleNavigation.ts';
import { openAnew } from '../../navigation/ListVisit.svelte.ts';
import { focusPage } from '../catchLostFocus.ts';
import type { NavigationDestination, NavigationEntry } from '../navigationBar/NavigationEntry.ts';
import { navigationIconType } from '../navigationBar/navigationIconType.ts';
import type { SearchItem } from './SearchItem.ts';

/** Those of an entry and of what is under it; none of what the user has hidden. */
export function listDestinations({
  hidden,
  destinations,
  items = [],
}: NavigationEntry): NavigationDestination[] {
  // A hidden entry ends the walk before its items are looked at. Otherwise its own destinations
  // come before those below it, at any depth.
  return hidden ? [] : [...destinations, ...items.flatMap(listDestinations)];
}

/**
 * The key is made of the request without name and icon, so an item keeps it when its name changes
 * from `Containers (3)` to `Containers (4)`.
 */
export function destinationItem({ name, icon, ...request }: NavigationDestination): SearchItem {
  return {
    key: JSON.stringify(request),
    text: name,
    searchedTexts: [name],
    icon: navigationIconType(icon),
    open: async () => {
      // Has to come before the navigation, so that the list that opens doesn't take up the search
      // of an earlier visit.
      openAnew();
      handleNavigation(request);
      // The palette gives the focus back to where it was, which can be the link to another page.
      await tick();
      focusPage();
    },
    failure: `Error navigating to ${name}`,
    describe: () => ({ itemType: request.page }),
  };
}

/**
 * An empty icon falls back to the terminal as a missing one does, which `??` would not do.
 */
export function routeItem({ routeId, label, icon }: NavigationSearchEntryInfo): SearchItem {
  return {
    key: routeId,
    text: label,
    searchedTexts: [label],
    icon: icon || TerminalIcon,
    open: async () => unwrap(await window.navigateToRoute(routeId)),
    failure: 'Error navigating to extension route',
    describe: () => ({ itemType: 'ExtensionRoute' }),
  };
}

/**
 * A command without a title gets an empty one, so that what is shown and searched is a string in
 * every case.
 */
export function commandItem({ id, title = '' }: CommandPaletteEntry): SearchItem {
  return {
    key: id,
    text: title,
    searchedTexts: [title],
    icon: TerminalIcon,
    open: () => window.executeCommand(id),
    failure: 'error executing command',
    // The title is recorded as a hash only. All commands without a title share the hash of
    // `Unknown command`.
    describe: async () => ({
      itemType: 'Command',
      commandHash: await window.createHash(title || 'Unknown command'),
    }),
  };
}

/**
 * The description is searched but not shown, so a document can be found by words that its line
 * doesn't contain.
 */
export function documentationItem({ id, name, description, url, category }: DocumentationInfo): SearchItem {
  return {
    key: id,
    text: `${category}: ${name}`,
    searchedTexts: [name, description, category],
    icon: category === 'Tutorial' ? faGraduationCap : faBookOpen,
    isExternal: true,
    // A document without an address opens nothing and doesn't count as a failure.
    open: () => (url ? window.openExternal(url) : undefined),
    failure: 'Error opening documentation URL',
    describe: () => ({ itemType: category, pageLink: url }),
  };
}
