/** Completes an address that lacks its scheme, such as `host:3128`. */
export function normalizeProxyUrl(value: string | undefined): string | undefined {
  if (!value) return undefined;
  return URL.parse(value)?.hostname ? value : `http://${value}`;
}
