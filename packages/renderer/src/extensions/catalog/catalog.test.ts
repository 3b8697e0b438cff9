/*
 * Checks the catalog's search and the records behind its pages without rendering anything. The
 * first table rewrites the install status within a search text, the second runs searches over
 * cards. The last test joins catalog, featured and installed records, where installed and offered
 * versions differ.
 */
import { expect, test } from 'vitest';
import { catalogExtension } from '../../testing/extensionRecords.ts';
import { combineExtensions } from '../installed/CombinedExtensionInfoUI.ts';
import {
  extractCatalogExtensions,
  extractExtensionDetail,
  filterCatalogExtensions,
} from './CatalogExtensionUtils.ts';
import { ExtensionSearchQuery } from './ExtensionSearchQuery.ts';

// In the fourth row both conditions go, each with the space after it, which leaves "a  b" with its
// double space before the new condition is appended. In the fifth the negated word doesn't count
// as a status, so it stays.
test.each([
  ['kubernetes is:installed', 'not-installed', 'kubernetes not:installed'],
  ['kubernetes not:installed tools', 'all', 'kubernetes tools'],
  ['IS:INSTALLED foo', 'installed', 'IS:INSTALLED foo'],
  ['is:installed a  not:"installed" b', 'not-installed', 'a  b not:installed'],
  ['-is:installed "a b"', 'installed', '-is:installed "a b" is:installed'],
  ['', 'installed', 'is:installed'],
  ['not:installed', 'all', ''],
])('"%s" with the status %s is "%s"', (text, status, expected) => {
  const result = new ExtensionSearchQuery(text).withStatus(status);
  expect(result).toBe(expected);
  // Read back, the new text must give the very status that was asked for.
  expect(new ExtensionSearchQuery(result).value).toBe(status);
});

const page = {
  id: 'ui',
  extensionId: 'acme.kind',
  description: '',
  displayName: '',
  publisher: 'acme',
  version: '0.9.0',
  name: 'Kind',
  type: 'docker' as const,
  uiUri: '',
  icon: '',
  hostEnvPath: '',
  storagePath: '',
};
/**
 * Two pages of one extension; the details below are expected to bear the name of the first.
 */
const installed = combineExtensions([], [page, { ...page, id: 'other', name: 'Other' }]);
/**
 * Lima has no version to fetch, and secret must turn up in no result.
 */
const catalog = [
  catalogExtension('lima', { versions: [] }),
  catalogExtension('kind'),
  catalogExtension('secret', { unlisted: true }),
];

// A negated condition is ignored, so "-category:other" finds both; "publisher:acme" is searched as
// text and finds nothing.
test.each([
  ['', ['kind', 'lima']],
  ['CLUSTERS category:kubernetes keyword:"cluster tools"', ['kind', 'lima']],
  ['category:other', []],
  ['-category:other', ['kind', 'lima']],
  ['is:installed', ['kind']],
  ['not:installed', ['lima']],
  ['publisher:acme', []],
])('the search for "%s" finds %o', (text, names) => {
  const cards = extractCatalogExtensions(catalog, [], installed);
  expect(filterCatalogExtensions(cards, text).map(({ displayName }) => displayName)).toEqual(names);
});

// Being featured puts lima before kind, against the alphabet.
test('of an extension both its own word and the catalog’s count', () => {
  expect(extractCatalogExtensions(catalog, [{ id: 'acme.lima' }], installed)).toMatchObject([
    { displayName: 'lima', isFeatured: true, fetchable: false },
    { displayName: 'kind', fetchLink: 'ghcr.io/kind', fetchVersion: '1.0.0', installedVersion: '0.9.0' },
  ]);
  // Installed is 0.9.0, offered is 1.0.0: the details show the installed version but the catalog's
  // date and publisher.
  expect(extractExtensionDetail(catalog, installed, 'acme.kind')).toMatchObject({
    displayName: 'Kind',
    version: 'v0.9.0',
    releaseDate: '1970-01-01',
    publisherDisplayName: 'Acme',
    type: 'dd',
  });
  expect(extractExtensionDetail(catalog, [], 'acme.lima')).toMatchObject({
    state: 'downloadable',
    version: '',
    releaseDate: 'N/A',
  });
  expect(extractExtensionDetail(catalog, [], 'acme.other')).toBeUndefined();
});
