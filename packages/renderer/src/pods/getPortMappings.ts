import type { ContainerInspectInfo } from '@velkor-desktop/core-api/container-info';
import type { PortMapping } from '@velkor-desktop/core-api/velkor-container-spec';

/** Those of a container's ports that its pod is to publish in its place. */
export function getPortMappings(
  { HostConfig }: Pick<ContainerInspectInfo, 'HostConfig'>,
  isExposed: (hostPort: number) => boolean,
): PortMapping[] {
  const bindings: [string, { HostIp?: string; HostPort?: string }[] | null][] = Object.entries(
    HostConfig.PortBindings ?? {},
  );
  return bindings.flatMap(([port, hosts]) => {
    const [containerPort = '', protocol] = port.split('/');
    const [host] = hosts ?? [];
    const hostPort = Number.parseInt(host?.HostPort ?? '', 10);
    if (!isExposed(hostPort)) return [];
    return {
      container_port: Number.parseInt(containerPort, 10),
      host_port: hostPort,
      host_ip: host?.HostIp,
      range: 1,
      // The engine takes none for TCP.
      protocol: protocol && protocol !== 'tcp' ? protocol : '',
    };
  });
}
