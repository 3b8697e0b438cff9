/*
 * Checks the port functions against real sockets of this machine, except for the system's
 * refusals, which are simulated. `occupy` opens a listener and puts it in `servers`; after each
 * test the hook closes what gathered there and undoes the mocks, so that neither carries over to
 * the next test.
 */
import { once } from 'node:events';
import { createServer, Server } from 'node:net';
import { takePort } from '@velkor-desktop/testing/takePort';
import { afterEach, expect, test, vi } from 'vitest';
import { getFreePort, getFreePortRange, isFreePort } from './freePorts.ts';

const servers: Server[] = [];

/**
 * Resolves only once the socket listens, as a probe made earlier could still find the port free.
 * The server joins the list before the wait, so the hook gets it even if listening fails.
 */
async function occupy(port: number): Promise<void> {
  const server = createServer().listen(port, '127.0.0.1');
  servers.push(server);
  await once(server, 'listening');
}

afterEach(() => {
  vi.restoreAllMocks();
  for (const server of servers.splice(0)) server.close();
});

test.each([
  ['abc', 'The port must have an integer value within the range from 1025 to 65535.'],
  [65536, 'The port must have an integer value within the range from 1025 to 65535.'],
  [1023, 'The port must be greater than 1024.'],
  ['80', 'The port must be greater than 1024.'],
])('the port %j is refused: %s', async (port, message) => {
  await expect(isFreePort(port)).rejects.toThrow(message);
});

test('a port is busy when something listens at only one of the addresses', async () => {
  const port = await getFreePort(await takePort());
  await expect(isFreePort(String(port))).resolves.toBe(true);
  await occupy(port);
  await expect(isFreePort(port)).rejects.toThrow(`Port ${port} is already in use.`);
  expect(await getFreePort(String(port))).toBeGreaterThan(port);
});

test.each([
  ['linux', 'Operation require administrative privileges.'],
  ['win32', 'Port 20000 is reserved, by Windows or another program. Choose another one.'],
] as const)('a port that the system refuses on %s: %s', async (system, message) => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue(system);
  // Root, who the tests may run as, gets every port.
  vi.spyOn(Server.prototype, 'listen').mockImplementation(function (this: Server) {
    const refusal = Object.assign(new Error('listen EACCES'), { code: 'EACCES' });
    // Waits for the next tick because the caller attaches its error listener only after `listen`
    // has returned. Emitted at once, the error would find no listener and be thrown right here.
    process.nextTick(() => this.emit('error', refusal));
    return this;
  });
  await expect(isFreePort(20000)).rejects.toThrow(message);
});

test('a search from a port of the system begins at 9000', async () => {
  expect(await getFreePort(80)).toBeGreaterThanOrEqual(9000);
  expect(await getFreePort('not a port').catch(String)).toBe(
    'Error: Please enter a port number between 0 and 65535.',
  );
});

test('a range begins after the last busy port in it', async () => {
  const [first = 0] = (await getFreePortRange(5, await takePort())).split('-').map(Number);
  // If the first range is 9000-9004, this takes 9001. Port 9000 is then free but useless, since
  // three ports in a row are wanted, and the answer becomes 9002-9004.
  await occupy(first + 1);
  expect(await getFreePortRange(3, first)).toBe(`${first + 2}-${first + 4}`);
  expect(await getFreePortRange(0, first)).toBe(`${first}-${first}`);
});

test('a range that would end beyond the last port is not to be had', async () => {
  // Three ports from 65534 would end at 65536, so the search gives up before it probes a single
  // port.
  await expect(getFreePortRange(3, 65534)).rejects.toThrow(
    'Unable to find 3 free ports in a row up to 65535.',
  );
});
