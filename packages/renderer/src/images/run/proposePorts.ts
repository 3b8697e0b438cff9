import type { PageFunctions } from '@velkor-desktop/core-api/bridge/areas';
import { countPorts, parsePortRange } from './portRange.ts';
import { newPortMapping, type PortMapping } from './RunForm.ts';

type PortSearch = Pick<PageFunctions, 'getFreePort' | 'getFreePortRange'>;

/** Of so many neighbours each has a field of its own; more are one range, for which the machine is asked once. */
const LONGEST_ROW = 10;

/**
 * The ports that an image exposes, thousands of them as ranges, each with a free one of the machine, or with none when there
 * is none to be found.
 */
export async function proposePorts(
  exposedPorts: readonly string[],
  search: PortSearch,
  takenPorts: readonly number[] = [],
): Promise<PortMapping[]> {
  const taken = new Set(takenPorts);
  const exposed = new Set(exposedPorts);
  const mappings: PortMapping[] = [];
  // One after the other: what is proposed for one port is taken for the others.
  for (const exposedPort of joinNeighbours(exposed)) {
    try {
      const isJoined = !exposed.has(exposedPort);
      mappings.push(newPortMapping(exposedPort, await findHostPort(exposedPort, isJoined, taken, search)));
    } catch (error: unknown) {
      console.error(`Failed to find a free port for ${exposedPort}`, error);
      mappings.push(newPortMapping(exposedPort));
    }
  }
  return mappings;
}

function joinNeighbours(ports: ReadonlySet<string>): Set<string> {
  const joined = new Set(ports);
  const move = (port: string, step: number): string =>
    port.replace(/^\d+/, number => String(Number(number) + step));
  for (const first of ports) {
    if (joined.has(move(first, -1))) continue;
    const row = [first];
    for (let next = move(first, 1); joined.has(next); next = move(next, 1)) row.push(next);
    if (row.length <= LONGEST_ROW) continue;
    for (const port of row) joined.delete(port);
    joined.add(`${Number.parseInt(first, 10)}-${row.at(-1)}`);
  }
  return joined;
}

async function findHostPort(
  exposedPort: string,
  isJoined: boolean,
  taken: Set<number>,
  search: PortSearch,
): Promise<string> {
  const range = parsePortRange(exposedPort);
  const port = Number.parseInt(exposedPort, 10);
  if (!range && Number.isNaN(port)) return '';

  let from = range && !isJoined ? undefined : port;
  while (true) {
    const found = range
      ? await search.getFreePortRange(countPorts(range), from)
      : String(await search.getFreePort(from));
    const ports = getPorts(found);
    const overlap = ports.findLast(port => taken.has(port));
    if (overlap === undefined) {
      for (const port of ports) taken.add(port);
      return found;
    }
    from = overlap + 1;
    while (taken.has(from)) from++;
  }
}

function getPorts(text: string): number[] {
  const [first = 0, last = first] = text.split('-').map(Number);
  return Array.from({ length: last - first + 1 }, (_, offset) => first + offset);
}
