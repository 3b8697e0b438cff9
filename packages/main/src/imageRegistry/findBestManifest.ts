import type { ManifestEntry } from './Manifest.ts';

/** The entry for a platform, or for one whose images are likely to serve there too. */
export function findBestManifest(
  entries: readonly ManifestEntry[],
  architecture: string,
  os: string,
): ManifestEntry | undefined {
  const entriesOf = (wanted: string): Map<string, ManifestEntry> =>
    new Map(
      entries.flatMap(entry =>
        entry.platform?.os === wanted ? [[entry.platform.architecture, entry] as const] : [],
      ),
    );
  const own = entriesOf(os);
  const candidates = own.size > 0 ? own : entriesOf('linux');
  const only = candidates.size === 1 ? [...candidates.values()][0] : undefined;
  return candidates.get(architecture) ?? only ?? candidates.get('amd64');
}
