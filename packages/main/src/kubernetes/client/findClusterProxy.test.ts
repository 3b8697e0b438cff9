/*
 * Checks by which proxy address a cluster is reached, or that it is reached directly, which
 * `undefined` stands for.
 */
import { ProxyState } from '@velkor-desktop/core-api';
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
  ['https://0.0.0.0:6443', undefined],
  ['https://[::]:6443', undefined],
  ['https://kubernetes.docker.internal:6443', undefined],
])('%s is reached through %s', (server, address) => {
  const proxyService = { proxy: PROXY, isEnabled: () => true, getState: () => ProxyState.PROXY_MANUAL };
  expect(findClusterProxy(proxyService, { env: {} }, new URL(server))).toBe(address);
});

test.each([
  [ProxyState.PROXY_SYSTEM, 'far.test', 'http://small:1'],
  [ProxyState.PROXY_SYSTEM, 'near.test', undefined],
  [ProxyState.PROXY_DISABLED, 'far.test', undefined],
])(
  'with the proxy %s of an environment in small letters, %s is reached through %s',
  (state, host, address) => {
    // Nothing is set or enabled here, so an address can come only from the environment.
    const proxyService = { proxy: undefined, isEnabled: () => false, getState: () => state };
    const env = { https_proxy: 'http://small:1', no_proxy: 'near.test' };
    expect(findClusterProxy(proxyService, { env }, new URL(`https://${host}`))).toBe(address);
  },
);
