/** A release of a tool, as the list of versions shows it. */
export interface ToolRelease {
  label: string;
  /** A `v`, followed by the version. */
  tag: string;
  id: number;
}

export function removeVersionPrefix(version: string): string {
  return version.replace('v', '').trim();
}
