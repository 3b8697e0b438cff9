import coerce from 'semver/functions/coerce';
import gte from 'semver/functions/gte';
import parse from 'semver/functions/parse';

/**
 * Whether a version that a program or the system has told is the given one or later. A pre-release comes before its release.
 * A text that holds no version is no version at all, and not an error.
 */
export function isVersionAtLeast(version: string | undefined, minimum: string): boolean {
  const found = parse(version) ?? coerce(version);
  return found !== null && gte(found, minimum);
}
