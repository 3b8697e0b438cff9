/*
 * Checks how a `Uri` is read from a text, joined, changed and rebuilt from a plain record.
 * `Uri.file` takes its path unparsed, which lets the join cases feed in Windows and relative paths
 * as well.
 */
import { expect, test } from 'vitest';
import { Uri } from './uri.ts';

test.each([
  'file:///home/u/a.txt',
  'https://example.com:8443/docs/page?a=1#top',
  'https://example.com/docs',
  'velkor-desktop://extension/acme.tools',
  'mailto:a@b.c?subject=Hi',
])('prints %s as it was parsed', text => {
  expect(Uri.parse(text).toString()).toBe(text);
});

test('parses a query and a fragment without their marks', () => {
  const { query, fragment } = Uri.parse('https://example.com/docs?a=1#top');
  expect({ query, fragment }).toEqual({ query: 'a=1', fragment: 'top' });
  expect(() => Uri.parse('docs/page')).toThrow('"docs/page" is no absolute URL');
});

test('keeps the path of a file as it is', () => {
  const path = '/home/u/100% #1?.txt';
  // The URL parser would take `#` and `?` for the start of other parts, so `file` must not go
  // through it.
  expect(Uri.file(path).fsPath).toBe(path);
  expect(Uri.file('/home/u/a.txt').toString()).toBe('file:///home/u/a.txt');
});

test.each([
  ['/a/b', ['../c'], '/a/c'],
  ['/a/b', ['c', '', 'd/'], '/a/b/c/d/'],
  ['/a', ['..', '..', 'b'], '/b'],
  ['a', ['../../b'], '../b'],
  ['/a', ['odd\\name'], '/a/odd\\name'],
  ['C:\\Users\\u', ['..', 'media\\icon.png'], 'C:/Users/media/icon.png'],
  ['C:\\', ['..', 'a'], 'C:/a'],
  ['\\\\server\\share\\a', ['../../b'], '//server/share/b'],
])('joins %s with %j', (path, segments, joined) => {
  // At a root a surplus `..` is dropped, so `/a` with two of them and `b` gives `/b`; the relative
  // `a` with `../../b` keeps one and gives `../b`.
  expect(Uri.joinPath(Uri.file(path), ...segments).path).toBe(joined);
});

test('does not join without a path', () => {
  expect(() => Uri.joinPath(Uri.file(''), 'a')).toThrow('cannot call joinPath on Uri without a path');
});

test('changes parts in a new Uri only', () => {
  const uri = Uri.file('/a');
  expect(uri.with()).toBe(uri);
  // Parts are compared by value, so naming equal ones still gives the same object.
  expect(uri.with({ path: '/a', query: '' })).toBe(uri);
  expect(uri.with({ path: '/b', query: 'q' }).toString()).toBe('file:///b?q');
  expect(uri.path).toBe('/a');
});

test('comes back from the record that crosses the bridge', () => {
  const uri = Uri.parse('https://example.com/docs?a=1#top');
  const record = structuredClone(uri);
  // Cloning drops the prototype and with it the getters; just the underscored own properties are
  // left.
  expect(record).toEqual({
    _scheme: 'https',
    _authority: 'example.com',
    _path: '/docs',
    _query: 'a=1',
    _fragment: 'top',
  });
  expect(Uri.revive(record)).toEqual(uri);
  expect(Uri.revive(uri)).toBe(uri);
  expect(Uri.revive({ _scheme: 'file', _path: '/a' })).toEqual(Uri.file('/a'));
  expect(Uri.revive({ scheme: 'file', path: '/a' })).toEqual(Uri.file('/a'));
});
