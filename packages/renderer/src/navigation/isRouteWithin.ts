/** The lists from which pages are opened whose addresses begin otherwise. */
const LISTS: Record<string, string> = { compose: 'containers', manifests: 'images', kube: 'pods' };

/** Whether a route leads to the page that a link opens, or to one below it. */
export function isRouteWithin(url: string, link: string): boolean {
  const [address = ''] = url.split('?', 1);
  const path = address.replace(/^\/(\w+)(?=\/)/, (start, area: string) =>
    LISTS[area] ? `/${LISTS[area]}` : start,
  );
  return path === link || path.startsWith(`${link}/`);
}
