/** A release of a tool, as the list of versions shows it. */
export interface ToolRelease {
  label: string;
  /** A `v`, followed by the version. */
  tag: string;
  id: number;
}

export function removeVersionPrefix(version: string): string {
  return version.trim().replace(/^v/, '');
}

/** Than none, every version is newer. */
export function isNewer(version: string, other = ''): boolean {
  // The mark at the end lets a pre-release come before its release.
  return `${version}~`.localeCompare(`${other}~`, 'en', { numeric: true }) > 0;
}
