import type { IconSource } from './icon-source.ts';

/** A route of an extension that the command palette finds. */
export interface NavigationSearchEntryInfo {
  routeId: string;
  label: string;
  icon: IconSource;
}

/** A step that an extension has put into the page's history. */
export interface NavigationHistoryEntry {
  extensionId: string;
  id: string;
  label: string;
}

/** Asks for the list of a kind or, with a name, for that resource. */
export interface KubernetesNavigationRequest {
  /** Such as `Deployment`. */
  kind: string;
  name?: string;
  namespace?: string;
}
