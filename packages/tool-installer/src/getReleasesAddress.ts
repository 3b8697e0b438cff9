/** A company can offer the releases on a server of its own, by the paths of the public ones; and so can a test. */
export function getReleasesAddress(publicAddress: string): string {
  return process.env.VELKOR_DESKTOP_RELEASES_URL || publicAddress;
}
