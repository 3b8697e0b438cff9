/** Completes an address that lacks its scheme, such as `host:3128`. */
export function normalizeProxyUrl(value: string | undefined): string | undefined {
  if (!value) return undefined;
  // With a second scheme, a mistyped address would pass for one of the host "http".
  return value.includes('://') || URL.parse(value)?.hostname ? value : `http://${value}`;
}
