import { derived } from 'svelte/store';
import { contributions } from '../contributions.ts';
import { extensionInfos } from '../extensionInfos.ts';
import { combineExtensions } from './CombinedExtensionInfoUI.ts';

/** All installed extensions by their display names, those made for Docker Desktop among them. */
export const combinedInstalledExtensions = derived([extensionInfos, contributions], ([extensions, pages]) =>
  combineExtensions(extensions, pages),
);
