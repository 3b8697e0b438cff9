/*
 * Checks how `proposePorts` gives host ports to exposed ones, with a `search` that answers from
 * its arguments alone. As `search` remembers nothing, a clash is avoided only through the set of
 * taken ports inside `proposePorts`. The expected values depend on the order of the ports, which
 * are handled one after the other.
 */
import { expect, test, vi } from 'vitest';
import { proposePorts } from './proposePorts.ts';

/** A machine on which nothing uses a port. */
const search = {
  // Below 1024 the answer is the same 9000, so 443, 80 and 53 collide at first and end at 9000,
  // 9001 and 9002.
  getFreePort: async (start: number | string = 0) => (Number(start) < 1024 ? 9000 : Number(start)),
  getFreePortRange: async (count: number, start = 9000) => `${start}-${start + count - 1}`,
};

test('no two ports of an image get the same one of the machine', async () => {
  const exposedPorts = [
    '443/tcp',
    '80/tcp',
    '53/udp',
    '8080/tcp',
    '5000-5002/tcp',
    '6000-6001/udp',
    '9003/tcp',
  ];
  const mappings = await proposePorts(exposedPorts, search);
  expect(mappings.map(({ containerPort, hostPort }) => [containerPort, hostPort.port])).toEqual([
    ['443/tcp', '9000'],
    ['80/tcp', '9001'],
    ['53/udp', '9002'],
    ['8080/tcp', '8080'],
    ['5000-5002/tcp', '9003-9005'],
    ['6000-6001/udp', '9006-9007'],
    ['9003/tcp', '9008'],
  ]);
});

test('a port that is known to be taken is not proposed, though the machine does not see it', async () => {
  // 8080 is in the list, so the search moves on, skips 8081 for the same reason and asks again
  // from 8082.
  const [mapping] = await proposePorts(['8080/tcp'], search, [8080, 8081]);
  expect(mapping?.hostPort.port).toBe('8082');
});

test('thousands of ports are asked for at once, as a range that keeps their numbers', async () => {
  const range = (first: number, count: number, protocol: string) =>
    Array.from({ length: count }, (_, offset) => `${first + offset}/${protocol}`);
  const getFreePortRange = vi.fn(search.getFreePortRange);
  // In the order of engines.
  const exposedPorts = [...range(10000, 10001, 'udp'), ...range(5671, 2, 'tcp'), '10000/tcp'].sort();
  const mappings = await proposePorts(exposedPorts, { ...search, getFreePortRange });
  expect(mappings.map(({ containerPort, hostPort }) => [containerPort, hostPort.port])).toEqual([
    ['10000/tcp', '10000'],
    ['5671/tcp', '5671'],
    ['5672/tcp', '5672'],
    ['10000-20000/udp', '10001-20001'],
  ]);
  // Count and start: 10000-20000 clashes with the 10000 just given to `10000/tcp`, so the second
  // call starts at 10001.
  expect(getFreePortRange.mock.calls).toEqual([
    [10001, 10000],
    [10001, 10001],
  ]);
});

test('a port without a proposal holds up no other', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const failing = { ...search, getFreePortRange: () => Promise.reject(new Error('All ports are busy')) };
  const mappings = await proposePorts(['abc/tcp', '5000-5001/tcp', '8080/tcp'], failing);
  // `abc/tcp` has no number and gets an empty port without an error; only the rejected range is
  // logged.
  expect(mappings.map(({ hostPort }) => hostPort.port)).toEqual(['', '', '8080']);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
