/** Whether a route leads to the page that a link opens, or to one below it. */
export function isRouteWithin(url: string, link: string): boolean {
  const [address = ''] = url.split('?', 1);
  // The containers list is that of compose groups too.
  const path = address.replace(/^\/compose\//, '/containers/');
  return path === link || path.startsWith(`${link}/`);
}
