import type { ContainerPort } from '@velkor-desktop/core-api/container-info';

type PublishedPort = ContainerPort & { PublicPort: number };

/** In an order that lasts: an engine may have another one after each start. */
export function getPublishedPorts(ports: readonly ContainerPort[] = []): PublishedPort[] {
  const isPublished = (port: ContainerPort): port is PublishedPort => Boolean(port.PublicPort);
  return ports.filter(isPublished).sort((first, second) => first.PublicPort - second.PublicPort);
}

/** Each once: an engine lists a port for each kind of address that it listens on. */
export function getPublicPorts(ports: readonly ContainerPort[] = []): number[] {
  return [...new Set(getPublishedPorts(ports).map(({ PublicPort }) => PublicPort))];
}

/** The addresses at which a browser may find something. */
export function getPortUrls(ports: readonly ContainerPort[] = []): string[] {
  return getPublicPorts(ports.filter(({ Type }) => Type !== 'udp')).map(getPortUrl);
}

export function getPortUrl(port: number): string {
  return `http://localhost:${port}`;
}
