/*
 * Compares requests for pages with the exact routes made of them, and reads one encoded value
 * back. The rows cover values with signs that would otherwise split a segment or a query.
 */
import { NavigationPage, type NavigationRequest } from '@velkor-desktop/core-api/navigation-page';
import { expect, test } from 'vitest';
import { decodeRouteText } from './encodeRouteText.ts';
import { routeForPage } from './routeForPage.ts';
import { decodeSegment } from './routeSegment.ts';

// The order in a route may differ from that of the parameters: a secret's engine comes before its
// id. An image's tag travels as Base64, and a search term that is left out becomes an empty one.
test.each<[NavigationRequest, string]>([
  [{ page: NavigationPage.DASHBOARD }, '/'],
  [{ page: NavigationPage.CONTAINER, parameters: { id: '7' } }, '/containers/7/'],
  [
    { page: NavigationPage.IMAGE, parameters: { id: 'sha256:7', engineId: 'docker.a b', tag: 'x:latest' } },
    '/images/sha256:7/docker.a%20b/eDpsYXRlc3Q=/summary',
  ],
  [
    { page: NavigationPage.NETWORK, parameters: { name: 'a/b?c', engineId: 'docker.é' } },
    '/networks/a%2Fb%3Fc/docker.%C3%A9/summary',
  ],
  [
    { page: NavigationPage.SECRET, parameters: { id: 'a/b', engineId: 'c d' } },
    '/secrets/c%20d/a%2Fb/summary',
  ],
  [{ page: NavigationPage.EXTENSIONS_CATALOG, parameters: {} }, '/extensions?screen=catalog&searchTerm='],
  [
    { page: NavigationPage.EXTENSIONS_CATALOG, parameters: { searchTerm: 'a&b' } },
    '/extensions?screen=catalog&searchTerm=a%26b',
  ],
  [
    { page: NavigationPage.EDIT_CONTAINER_CONNECTION, parameters: { provider: '1', name: 'bz8+' } },
    '/preferences/container-connection/edit/1/bz8%2B',
  ],
])('%j', (request, route) => {
  expect(routeForPage(request)).toBe(route);
});

test('texts of any characters come back from a route in one piece', () => {
  // The Base64 form of this path has slashes of its own: the bytes 2F C3 BF, from "/ÿ", become
  // "L8O/".
  const socketPath = '/home/józef/ÿÿÿ?>/🐳.sock';
  const route = routeForPage({
    page: NavigationPage.CONTAINER_CONNECTION,
    parameters: { provider: 'velkor', name: 'a', socketPath },
  });
  const segments = route.split('/');
  // An unencoded slash in the value would add segments; the first of the eight is the empty one
  // before the leading slash.
  expect(segments).toHaveLength(8);
  expect(decodeRouteText(decodeSegment(segments[6] ?? ''))).toBe(socketPath);
});
