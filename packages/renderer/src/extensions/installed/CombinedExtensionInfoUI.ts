import type { ContributionInfo } from '@velkor-desktop/core-api/contribution-info';
import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';

/** An installed extension: of this application (`kx`) or one made for Docker Desktop (`dd`), of which less is known. */
export interface CombinedExtensionInfoUI extends ExtensionInfo {
  type: 'kx' | 'dd';
}

/** One for each extension, however many pages it has. */
export function combineExtensions(
  extensions: readonly ExtensionInfo[],
  contributions: readonly ContributionInfo[],
): CombinedExtensionInfoUI[] {
  const pages = new Map(contributions.toReversed().map(page => [page.extensionId, page]));
  return [
    ...extensions.map(extension => ({ ...extension, type: 'kx' as const })),
    ...Array.from(pages.values(), fromContribution),
  ].sort((a, b) => a.displayName.localeCompare(b.displayName));
}

function fromContribution(page: ContributionInfo): CombinedExtensionInfoUI {
  const { extensionId: id, name, description, publisher, version, icon, storagePath: path } = page;
  return {
    type: 'dd',
    id,
    name,
    displayName: page.displayName || name,
    description,
    publisher,
    version,
    icon,
    path,
    state: 'started',
    removable: true,
    devMode: false,
    bundled: false,
    autoUpdateDisabled: false,
    readme: '',
  };
}
