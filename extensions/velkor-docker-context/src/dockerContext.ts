import { type ContainerProviderConnection, env } from '@velkor-desktop/api';
import type { DockerContextParsingInfo } from '@velkor-desktop/docker-extension-api';

const PREFIX = 'velkor-';

/** On macOS all engines share one context. */
export function toDockerContextName(connectionName: string): string {
  if (env.isMac) return 'velkor';
  return connectionName.startsWith(PREFIX) ? connectionName : `${PREFIX}${connectionName}`;
}

export function toDescription(connectionName: string): string {
  return env.isMac ? 'Velkor' : `Velkor machine ${connectionName}`;
}

export function toEndpoint(socketPath: string): string {
  return env.isWindows ? `npipe://${socketPath.replaceAll('\\', '/')}` : `unix://${socketPath}`;
}

export function toDockerContext({ name, endpoint }: ContainerProviderConnection): DockerContextParsingInfo {
  return {
    name: toDockerContextName(name),
    metadata: { description: toDescription(name) },
    endpoints: { docker: { host: toEndpoint(endpoint.socketPath) } },
  };
}
