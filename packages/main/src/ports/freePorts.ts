import { once } from 'node:events';
import { createServer } from 'node:net';
import { networkInterfaces } from 'node:os';
import { errorCode } from '../errors/errorCode.ts';

/** Those below are the system's own. */
const LOWEST_PORT = 1024;
const HIGHEST_PORT = 65535;
/** Where a search begins that isn't given a port, or one of the system's own. */
const FIRST_SEARCHED_PORT = 9000;

/** The first free port from the given one on. */
export async function getFreePort(startPort: number | string = 0): Promise<number> {
  const start = readPort(startPort);
  if (start === undefined) throw new Error(`Please enter a port number between 0 and ${HIGHEST_PORT}.`);
  for (let port = start < LOWEST_PORT ? FIRST_SEARCHED_PORT : start; port <= HIGHEST_PORT; port++) {
    if (await canUse(port)) return port;
  }
  throw new Error(
    `Unable to find a free port: all ports in the valid range (${LOWEST_PORT}-${HIGHEST_PORT}) are busy.`,
  );
}

/** So many free ports in a row, at or after the given one: the first, a hyphen and the last. */
export async function getFreePortRange(count: number, startPort = FIRST_SEARCHED_PORT): Promise<string> {
  const length = Math.max(count, 1);
  let first = startPort;
  for (let port = first; first + length - 1 <= HIGHEST_PORT; port++) {
    if (!(await canUse(port))) first = port + 1;
    else if (port - first + 1 >= length) return `${first}-${port}`;
  }
  throw new Error(`Unable to find ${length} free ports in a row up to ${HIGHEST_PORT}.`);
}

/** Rejects with the reason when something on the machine uses the port, at whichever of its addresses. */
export async function isFreePort(port: number | string): Promise<true> {
  const number = readPort(port);
  if (number === undefined) {
    throw new Error(`The port must have an integer value within the range from 1025 to ${HIGHEST_PORT}.`);
  }
  if (number < LOWEST_PORT) throw new Error(`The port must be greater than ${LOWEST_PORT}.`);

  // One after the other: a listener at all addresses takes the port from those at a single one.
  for (const host of ['localhost', '0.0.0.0']) await probePortOnHost(host, number);
  await Promise.all([...getIPv4Addresses()].map(address => probePortOnHost(address, number)));
  return true;
}

async function canUse(port: number): Promise<boolean> {
  try {
    return await isFreePort(port);
  } catch {
    return false;
  }
}

/** Forms give ports as texts. Nothing for what is no whole number, or too high for a port. */
function readPort(port: number | string): number | undefined {
  const number = Number(port);
  return Number.isInteger(number) && number <= HIGHEST_PORT ? number : undefined;
}

async function probePortOnHost(host: string, port: number): Promise<void> {
  const server = createServer().listen(port, host);
  try {
    await once(server, 'listening');
  } catch (error: unknown) {
    throw new Error(explain(port, error), { cause: error });
  }
  server.close();
  await once(server, 'close');
}

function explain(port: number, error: unknown): string {
  const code = errorCode(error);
  if (code === 'EADDRINUSE') return `Port ${port} is already in use.`;
  if (code === 'EACCES') {
    // On Windows, no port needs privileges.
    return process.platform === 'win32'
      ? `Port ${port} is reserved, by Windows or another program. Choose another one.`
      : 'Operation require administrative privileges.';
  }
  return `Failed to check port status: ${error}`;
}

function getIPv4Addresses(): Set<string> {
  const addresses = Object.values(networkInterfaces()).flatMap(ofInterface => ofInterface ?? []);
  return new Set(addresses.filter(({ family }) => family === 'IPv4').map(({ address }) => address));
}
