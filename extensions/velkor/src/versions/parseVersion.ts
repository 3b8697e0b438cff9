import type SemVer from 'semver/classes/semver';
import coerce from 'semver/functions/coerce';
import parse from 'semver/functions/parse';

/** The version that a program or the system has told. A text that holds none isn't an error. */
export function parseVersion(version: string | undefined): SemVer | null {
  return parse(version) ?? coerce(version);
}
