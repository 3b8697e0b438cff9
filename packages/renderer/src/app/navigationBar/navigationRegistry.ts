/*
 * Keeps the list of navigation entries and tells the main process which of them are visible. The
 * first load builds the entries and applies two settings, the hidden names and whether Kubernetes
 * is wanted; a later load only refreshes. Changed settings are applied before a refresh, while
 * changes to contributions or webviews need the refresh alone. `entries` is the working copy: it
 * is replaced, never changed in place, and a refresh publishes it.
 */
import type { NavigationItemState } from '@velkor-desktop/core-api/navigation-item-state';
import { writable } from 'svelte/store';
import { contributions } from '../../extensions/contributions.ts';
import { configurationProperties } from '../../stores/configurationProperties.ts';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { webviews } from '../../webviews/webviews.ts';
import { createExtensionEntries, EXTENSIONS } from './entries/extensionEntries.ts';
import { hiddenNames } from './entries/hiddenNames.ts';
import { createKubernetesEntry, KUBERNETES } from './entries/kubernetesEntry.ts';
import { createResourceEntries } from './entries/resourceEntries.ts';
import type { NavigationEntry } from './NavigationEntry.ts';

const HIDDEN_ITEMS = 'navbar.disabledItems';
const INTERNAL_KUBERNETES = 'kubernetes.useInternalKubernetes';

/** What the navigation bar shows, in its order. */
export const navigationRegistry = writable<NavigationEntry[]>([]);

/**
 * Has to be declared above the subscriptions: a store calls back on subscribing, and the callback
 * reads it. Empty means not built yet, and the callbacks then do nothing.
 */
let entries: NavigationEntry[] = [];

new EventFedStore({
  name: 'navigation-registry',
  store: navigationRegistry,
  after: 'system-ready',
  pageEvents: ['extensions-already-started'],
  load: async () => {
    if (entries.length === 0) await buildNavigationEntries();
    await refreshNavigationRegistry();
    return entries;
  },
}).setup();

configurationProperties.subscribe(async () => {
  if (entries.length === 0) return;
  await followSettings();
  await tryToRefresh();
});

// The menu has the pages of extensions too, which come and go. Their entries follow before the refresh.
for (const pages of [contributions, webviews]) pages.subscribe(() => queueMicrotask(tryToRefresh));

async function buildNavigationEntries(): Promise<void> {
  // The entries must be there before the settings are followed, as the place of the Kubernetes
  // entry is found among them.
  entries = [...createResourceEntries(), ...createExtensionEntries()];
  await followSettings();
}

/**
 * For callers that nobody waits for: a failure ends in the log.
 */
async function tryToRefresh(): Promise<void> {
  if (entries.length === 0) return;
  try {
    await refreshNavigationRegistry();
  } catch (error: unknown) {
    console.error('Error hiding navigation items', error);
  }
}

/** Shows the entries, and tells the main process of them, which has a menu to hide them. */
export async function refreshNavigationRegistry(): Promise<void> {
  entries = [...entries];
  navigationRegistry.set(entries);
  const states = new Map<string, NavigationItemState>();
  for (const { name, hidden = false, index = 0 } of entries.flatMap(listWithItems)) {
    // The first entry with a name speaks for all: the two called Extensions become one state.
    if (!states.has(name)) states.set(name, { name, visible: !hidden, index });
  }
  await window.sendNavigationItems([...states.values()]);
}

async function followSettings(): Promise<void> {
  await Promise.all([
    follow(HIDDEN_ITEMS, names => {
      if (Array.isArray(names)) hiddenNames.set(names);
    }),
    follow(INTERNAL_KUBERNETES, syncKubernetesEntry),
  ]);
}

/**
 * Each setting has its own catch, so one that can't be read does not keep the other from being
 * applied.
 */
async function follow(setting: string, apply: (value: unknown) => void): Promise<void> {
  try {
    apply(await window.getConfigurationValue(setting));
  } catch (error: unknown) {
    console.error(`Error getting configuration value ${setting}`, error);
  }
}

/** The Kubernetes pages give way to those of an extension. */
function syncKubernetesEntry(isWanted: unknown): void {
  const isThere = entries.some(({ name }) => name === KUBERNETES);
  if (!isWanted) {
    entries = entries.filter(({ name }) => name !== KUBERNETES);
  } else if (!isThere) {
    // The first of the two: behind the six resource entries that is position 6, and the extensions
    // move back by one.
    const position = entries.findIndex(({ name }) => name === EXTENSIONS);
    entries = entries.toSpliced(position, 0, createKubernetesEntry());
  }
}

/** A group stands behind its items; those of a submenu belong to its own page. */
function listWithItems(entry: NavigationEntry): NavigationEntry[] {
  const items = entry.type === 'group' ? (entry.items ?? []) : [];
  return [...items.flatMap(listWithItems), entry];
}
