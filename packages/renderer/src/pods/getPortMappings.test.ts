/*
 * Checks which port bindings of an inspected container become mappings of a pod, and with which
 * values.
 */
import { expect, test } from 'vitest';
import { getPortMappings } from './getPortMappings.ts';

/**
 * What 80/tcp on host port 8080 becomes; the UDP case overrides the fields that differ.
 */
const mapping = { container_port: 80, host_port: 8080, host_ip: '', range: 1, protocol: '' };
const host = (HostPort: string, HostIp = '') => ({ HostIp, HostPort });

test.each([
  ['no ports', undefined, []],
  ['one of TCP', { '80/tcp': [host('8080')] }, [mapping]],
  [
    'one of UDP, on one address',
    { '53/udp': [host('8080', '127.0.0.1')] },
    [{ ...mapping, container_port: 53, host_ip: '127.0.0.1', protocol: 'udp' }],
  ],
  ['the first of several', { '80/tcp': [host('8080'), host('8081')] }, [mapping]],
  ['one that the user left out', { '80/tcp': [host('9090')] }, []],
  ['one that the engine chooses', { '80/tcp': [host('')] }, []],
  ['none for a port', { '80/tcp': [], '81/tcp': null }, []],
])('%s', (_case, PortBindings, mappings) => {
  // An empty HostPort parses to NaN, which equals neither number, so it is left out just as 9090
  // is.
  const isExposed = (port: number) => port === 8080 || port === 8081;
  expect(getPortMappings({ HostConfig: { PortBindings } }, isExposed)).toEqual(mappings);
});
