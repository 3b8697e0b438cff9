/** Whether a route leads to the page that a link opens, or to one below it. */
export function isRouteWithin(url: string, link: string): boolean {
  const [path = ''] = url.split('?', 1);
  return path === link || path.startsWith(`${link}/`);
}
