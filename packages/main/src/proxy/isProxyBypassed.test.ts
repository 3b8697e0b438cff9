/*
 * Checks the bypass decision with a table of exception lists, addresses and expected answers, in
 * which several matches stand beside a near miss, such as `example.com` against `notexample.com`.
 */
import { expect, test } from 'vitest';
import { isProxyBypassed } from './isProxyBypassed.ts';

test.each([
  ['example.com', 'http://example.com', true],
  ['example.com', 'http://api.example.com', true],
  ['example.com', 'http://notexample.com', false],
  ['a, *.Example.com b', 'http://api.example.com', true],
  ['example.com:8080', 'http://example.com:8080', true],
  ['example.com:8080', 'http://example.com', false],
  ['192.168.*;10.*', 'http://10.1.2.3', true],
  ['10.0.0.0/8,fd00::/8', 'http://10.1.2.3', true],
  ['10.0.0.0/8,fd00::/8', 'http://[fd12::1]', true],
  ['10.0.0.0/8', 'http://11.1.2.3', false],
  ['169.254/16', 'http://169.254.1.1', false],
  ['10.0.0.0/, 10.0.0.0/33, 10.0.0.0/x', 'http://10.1.2.3', false],
  ['::1', 'http://[::1]:80', true],
  ['<local>', 'http://intranet', true],
  ['<local>', 'http://example.com', false],
  ['*', 'http://example.com', true],
  ['', 'http://example.com', false],
  [undefined, 'http://example.com', false],
])('%j and %s: %s', (noProxy, url, bypassed) => {
  expect(isProxyBypassed(noProxy, new URL(url))).toBe(bypassed);
});
