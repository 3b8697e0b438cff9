/*
 * Checks the warning text for containers that would share a port in a pod, including how ports are
 * grouped, the singular and plural wording and the line break that ends a line.
 */
import { expect, test } from 'vitest';
import { describePortConflicts } from './describePortConflicts.ts';

/** Ports as "80" or "53/udp". */
const container = (name: string, ...ports: string[]) => ({
  id: name,
  name,
  engineId: 'velkor.machine',
  ports: ports.map((port, index) => {
    const [number, Type = 'tcp'] = port.split('/');
    // Public ports count up from 8000 in each container, so web and db of the first case both have
    // 8000 and still cause no warning: the private port is what counts.
    return { PrivatePort: Number(number), PublicPort: 8000 + index, Type };
  }),
});

test.each([
  ['different ports', [container('web', '80'), container('db', '5432')], ''],
  ['one port', [container('web', '80'), container('db', '80')], 'Containers web and db use same port 80\n'],
  [
    'the same containers on several ports',
    [container('a', '80', '443'), container('b', '80', '443'), container('c', '443', '80')],
    'Containers a , b and c use same ports 80, 443\n',
  ],
  [
    'other containers on each port',
    [container('a', '8080', '9090'), container('b', '8080'), container('c', '9090', '8080')],
    'Containers a , b and c use same port 8080\nContainers a and c use same port 9090\n',
  ],
  ['one container that publishes a port twice', [container('web', '80', '80')], ''],
  ['two protocols', [container('dns', '53/udp'), container('web', '53')], ''],
])('%s', (_case, containers, warning) => {
  expect(describePortConflicts(containers)).toBe(warning);
});
