import { parseVersion } from './parseVersion.ts';

/**
 * Whether a version that a program or the system has told is the given one or later. A pre-release comes before its release,
 * and a text that holds no version before all others.
 */
export function isVersionAtLeast(version: string | undefined, minimum: string): boolean {
  return (parseVersion(version)?.compare(minimum) ?? -1) >= 0;
}
