/*
 * Brings the container records of two engine APIs into the one form that the page gets, each with
 * the origin of its engine. Docker's record is cut down to chosen fields, while Velkor's is
 * rewritten into Docker's shape.
 */
import type {
  ContainerInfo,
  ContainerPod,
  EngineContainerInfo,
} from '@velkor-desktop/core-api/container-info';
import type { TypedEngineOrigin } from '@velkor-desktop/core-api/engine-info';
import type { VelkorContainer } from '../client/LibvelkorApiExtension.ts';
import { startFromStatus } from '../connections/startFromStatus.ts';

/** Some engines add these to Docker's record. */
type DockerContainer = EngineContainerInfo & { StartedAt?: string; IsInfra?: boolean };

/** Leaves out of the engine's record what no page shows: it is the larger part, and lists have thousands of them. */
export function fromDockerContainer(
  container: DockerContainer,
  origin: TypedEngineOrigin,
  now: Date,
): ContainerInfo {
  const { Id, Names, Image, ImageID, Command, Created, State, Status, Ports, Labels, IsInfra } = container;
  const isRunning = State.toLowerCase() === 'running';
  // A start time from the engine comes first. Otherwise that of a running container is worked out
  // from its status text and the present time, and the rest get an empty one.
  const StartedAt = container.StartedAt ?? (isRunning ? startFromStatus(Status, now) : '');
  return {
    ...{ Id, Names, Image, ImageID, Command, Created, State, Status, StartedAt, Ports, Labels, IsInfra },
    ImageBase64RepoTag: toBase64(Image),
    ...origin,
  };
}

/**
 * Names get a leading slash and the image id a sha256: prefix, as in Docker's records. Created
 * becomes whole seconds, and labels with an empty value are left out.
 */
export function fromVelkorContainer(
  container: VelkorContainer,
  origin: TypedEngineOrigin,
  pod: ContainerPod | undefined,
): ContainerInfo {
  const { Id, Image, State, IsInfra } = container;
  return {
    ...{ Id, Image, State, IsInfra, pod },
    Names: container.Names.map(name => `/${name}`),
    ImageID: `sha256:${container.ImageID}`,
    Command: container.Command?.join(' ') || undefined,
    Created: Math.floor(Date.parse(container.Created) / 1000),
    StartedAt: new Date(container.StartedAt * 1000).toISOString(),
    Ports: (container.Ports ?? []).map(port => ({
      PrivatePort: port.container_port,
      PublicPort: port.host_port,
      Type: port.protocol,
      IP: port.host_ip,
    })),
    Labels: Object.fromEntries(Object.entries(container.Labels ?? {}).filter(([, value]) => value !== '')),
    ImageBase64RepoTag: toBase64(Image),
    ...origin,
  };
}

/**
 * Takes one byte for a character: é becomes E9, not the two bytes of UTF-8.
 */
function toBase64(image: string): string {
  return Buffer.from(image, 'latin1').toString('base64');
}
