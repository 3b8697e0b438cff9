import type { ContainerInspectInfo } from './container-info.ts';
import { isOneOff } from './isOneOff.ts';

export interface ListedContainer {
  engineId: string;
  id: string;
  /** Each begins with a slash. */
  names: readonly string[];
  labels: Readonly<Record<string, string>> | null;
}

interface NeededContainer<Container> {
  container: Container;
  /** What has to have become of it once it has started, in the words of compose files. */
  condition?: string | undefined;
}

const COMPOSE = 'com.docker.compose';

/** Which of the containers have to run before the given one can. */
export function findNeededContainers<Container extends ListedContainer>(
  containers: readonly Container[],
  { engineId, labels }: Container,
  hostConfig: ContainerInspectInfo['HostConfig'] = {},
): NeededContainer<Container>[] {
  const neighbours = containers.filter(other => other.engineId === engineId);
  const names = listJoinedContainers(hostConfig);
  const joined = neighbours.filter(({ id, names: own }) =>
    names.some(name => id === name || own.includes(`/${name}`)),
  );
  const project = labels?.[`${COMPOSE}.project`];
  const services = neighbours.filter(
    ({ labels: own }) => own && own[`${COMPOSE}.project`] === project && !isOneOff(own),
  );
  // Such as "db:service_healthy:false,cache:service_started:true".
  const dependencies = labels?.[`${COMPOSE}.depends_on`]?.split(',') ?? [];
  return [
    ...joined.map(container => ({ container })),
    ...dependencies.flatMap(dependency => {
      const [service, condition] = dependency.split(':');
      return services
        .filter(({ labels: own }) => own?.[`${COMPOSE}.service`] === service)
        .map(container => ({ container, condition }));
    }),
  ];
}

/** By id, or by name where there was no such container yet. */
function listJoinedContainers({
  NetworkMode,
  PidMode,
  IpcMode,
  Links,
}: ContainerInspectInfo['HostConfig']): string[] {
  return [
    ...[NetworkMode, PidMode, IpcMode].flatMap(mode => /^container:(.+)/.exec(mode ?? '')?.[1] ?? []),
    // Such as "/db:/web/database".
    ...(Links ?? []).flatMap(link => /^\/?([^:]+)/.exec(link)?.[1] ?? []),
  ];
}
