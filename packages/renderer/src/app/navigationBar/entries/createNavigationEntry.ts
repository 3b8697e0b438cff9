/*
 * Makes navigation entries whose destinations, counter, items and hidden state are getters, so
 * each read asks the stores anew, while a copy made by spreading would freeze them.
 */
import { fromStore } from 'svelte/store';
import type { NavigationEntry } from '../NavigationEntry.ts';
import { hiddenNames } from './hiddenNames.ts';

interface Options
  extends Pick<NavigationEntry, 'name' | 'icon' | 'link'>,
    Partial<Pick<NavigationEntry, 'type'>> {
  destinations?: () => NavigationEntry['destinations'];
  counter?: () => number;
  items?: () => NavigationEntry[];
}

const hidden = fromStore(hiddenNames);

/** The functions are asked whenever somebody reads the entry. */
export function createNavigationEntry({
  name,
  icon,
  link,
  type = 'entry',
  destinations = () => [],
  counter = () => 0,
  items,
}: Options): NavigationEntry {
  return {
    name,
    icon,
    link,
    tooltip: name,
    type,
    get destinations() {
      return destinations();
    },
    get counter() {
      return counter();
    },
    get items() {
      return items?.();
    },
    // Looked up by name: entries that share a name are hidden together, whatever their type.
    get hidden() {
      return hidden.current.includes(name);
    },
  };
}
