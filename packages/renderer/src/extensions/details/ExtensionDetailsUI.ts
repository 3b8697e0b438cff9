import type { ExtensionInfo, ExtensionState } from '@velkor-desktop/core-api/extension-info';
import type { CombinedExtensionInfoUI } from '../installed/CombinedExtensionInfoUI.ts';

type InstalledFields = 'overrides' | 'icon' | 'error' | 'repository' | 'homepage';

/** What the page of one extension shows, whether it is installed or only in the catalog. */
export interface ExtensionDetailsUI
  extends Pick<ExtensionInfo, InstalledFields | 'removable' | 'devMode' | 'bundled' | 'name'> {
  id: string;
  displayName: string;
  description: string;
  type: 'kx' | 'dd';
  state: ExtensionState | 'downloadable';
  /** The address of a picture, of an extension that isn't installed. */
  iconRef?: string;
  /** The text itself, or where it is to be had. */
  readme: { content?: string; uri?: string };
  installedExtension?: CombinedExtensionInfoUI;
  releaseDate: string;
  publisherDisplayName: string;
  categories: string[];
  version: string;
  fetchLink: string;
  fetchVersion: string;
  fetchable: boolean;
}
