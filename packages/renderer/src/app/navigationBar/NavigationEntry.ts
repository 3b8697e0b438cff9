import type { NavigationRequest } from '@velkor-desktop/core-api/navigation-page';
import type { IconDefinition, IconSize } from '@velkor-desktop/ui';
import type { Component } from 'svelte';

/** A glyph of the icon font, a drawing of ours, or an image's address. */
export type NavigationIcon =
  | { faIcon: { definition: IconDefinition; size: string } }
  | { iconComponent: Component<{ size?: IconSize }> }
  | { iconImage: string };

/** What the command palette offers for an entry. */
export type NavigationDestination = NavigationRequest & { icon: NavigationIcon; name: string };

/** What the navigation bar shows. What is `readonly` is live: read it where it is shown. */
export interface NavigationEntry {
  /** Also what the entry is known by, for example when the user hides it. */
  name: string;
  icon?: NavigationIcon;
  link: string;
  tooltip: string;
  /** A link; one whose page has a second navigation column with the items; or just the place for the items in the bar. */
  type: 'entry' | 'submenu' | 'group';
  readonly destinations: NavigationDestination[];
  readonly counter: number;
  readonly items?: NavigationEntry[];
  readonly hidden?: boolean;
  index?: number;
}
