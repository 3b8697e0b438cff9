/** What is wrong with the address of a proxy, if anything. */
export function checkProxyUrl(text: string): string | undefined {
  if (!text) return undefined;
  const url = URL.parse(text);
  if (!url) return `Value ${text} should be an URL`;
  return url.hostname ? undefined : `Hostname missing from ${text}`;
}
