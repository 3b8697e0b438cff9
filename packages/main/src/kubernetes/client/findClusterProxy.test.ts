import { expect, test } from 'vitest';
import { findClusterProxy } from './findClusterProxy.ts';

const PROXY = { httpProxy: 'http://plain:1', httpsProxy: 'secure:2', noProxy: '10.0.0.0/8,near.test:443' };

test.each([
  ['http://far.test', 'http://plain:1'],
  ['https://far.test:6443', 'http://secure:2'],
  ['https://near.test', undefined],
  ['https://near.test:6443', 'http://secure:2'],
  ['https://10.1.2.3:6443', undefined],
  ['https://localhost:6443', undefined],
  ['https://127.0.0.2:6443', undefined],
  ['https://[::1]:6443', undefined],
])('%s is reached through %s', (server, address) => {
  const proxyService = { proxy: PROXY, isEnabled: () => true };
  expect(findClusterProxy(proxyService, new URL(server))).toBe(address);
});
