/*
 * Turns the form's port mappings into the two records the engine wants, one of exposed ports and
 * one of host bindings. Ranges are first expanded to single ports, then entered in order under the
 * container port as key. A range that can't be read or matched throws, and no partial result is
 * returned.
 */
import type { ContainerCreateOptions, HostConfig } from '@velkor-desktop/core-api/container-create-options';
import { countPorts, getProtocolSuffix, type PortRange, parsePortRange } from './portRange.ts';
import type { PortMapping } from './RunForm.ts';

type MappedPorts = Required<Pick<ContainerCreateOptions, 'ExposedPorts'> & Pick<HostConfig, 'PortBindings'>>;

/** What the mappings ask of the engine. Of several for one container port the last counts. */
export function mapPorts(mappings: readonly PortMapping[]): MappedPorts {
  const ports: MappedPorts = { ExposedPorts: {}, PortBindings: {} };
  for (const [containerPort, hostPort] of mappings.flatMap(expandRange)) {
    ports.ExposedPorts[containerPort] = {};
    if (hostPort) ports.PortBindings[containerPort] = [{ HostPort: hostPort }];
  }
  return ports;
}

/** The single ports of a mapping, each with its host port. */
function expandRange({ containerPort, hostPort: { port } }: PortMapping): [string, string][] {
  // Without a hyphen on either side the pair passes unchecked, suffix and empty host port
  // included.
  if (!`${containerPort}${port}`.includes('-')) return [[containerPort, port]];
  const container = readRange(containerPort);
  const host = readRange(port);
  const lengths = [host, container].map(countPorts);
  if (lengths[0] !== lengths[1]) {
    throw new Error(
      `host and container port ranges (${port}:${containerPort}) have different lengths: ${lengths.join(' vs ')}`,
    );
  }
  const protocol = getProtocolSuffix(containerPort);
  // Both sides advance together: `5000-5001/udp` on `9000-9001` gives `5000/udp` with 9000 and
  // `5001/udp` with 9001.
  return Array.from({ length: Math.max(countPorts(container), 0) }, (_, offset) => [
    `${container.startRange + offset}${protocol}`,
    `${host.startRange + offset}`,
  ]);
}

function readRange(text: string): PortRange {
  const range = parsePortRange(text);
  if (!range) {
    throw new Error(`range ${text} is not valid. Must be in format <port>-<port> (e.g 8080-8085)`);
  }
  return range;
}
