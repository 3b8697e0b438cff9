/** The route of another tab of the details page whose tab the URL names. */
export function getTabUrl(url: string, tab: string): string {
  return `${url.slice(0, Math.max(0, url.lastIndexOf('/')))}/${tab}`;
}
