import type { PageFunctions } from '@velkor-desktop/core-api/bridge/areas';
import { countPorts, parsePortRange } from './portRange.ts';
import { newPortMapping, type PortMapping } from './RunForm.ts';

type PortSearch = Pick<PageFunctions, 'getFreePort' | 'getFreePortRange'>;

/** The ports that an image exposes, each with a free one of the machine, or with none when there is none to be found. */
export async function proposePorts(
  exposedPorts: readonly string[],
  search: PortSearch,
  takenPorts: readonly number[] = [],
): Promise<PortMapping[]> {
  const taken = new Set(takenPorts);
  const mappings: PortMapping[] = [];
  // One after the other: what is proposed for one port is taken for the others.
  for (const exposedPort of exposedPorts) {
    try {
      mappings.push(newPortMapping(exposedPort, await findHostPort(exposedPort, taken, search)));
    } catch (error: unknown) {
      console.error(`Failed to find a free port for ${exposedPort}`, error);
      mappings.push(newPortMapping(exposedPort));
    }
  }
  return mappings;
}

async function findHostPort(exposedPort: string, taken: Set<number>, search: PortSearch): Promise<string> {
  const range = parsePortRange(exposedPort);
  const port = Number.parseInt(exposedPort, 10);
  if (!range && Number.isNaN(port)) return '';

  let from = range ? undefined : port;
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
