import { type ContainerProviderConnection, env } from '@velkor-desktop/api';
import type { DockerContextParsingInfo } from '@velkor-desktop/docker-extension-api';
import { toDockerHost } from '@velkor-desktop/system/toDockerHost';

const PREFIX = 'velkor-';

/** On macOS all engines share one context. */
export function toDockerContextName(connectionName: string): string {
  if (env.isMac) return 'velkor';
  return connectionName.startsWith(PREFIX) ? connectionName : `${PREFIX}${connectionName}`;
}

export function toDescription(connectionName: string): string {
  return env.isMac ? 'Velkor' : `Velkor machine ${connectionName}`;
}

/** Whether a context was made here. Users may have their own under the same name, and other programs, too. */
export function isOwnDescription(description: string): boolean {
  return /^Velkor( machine .+)?$/.test(description);
}

export function toDockerContext({ name, endpoint }: ContainerProviderConnection): DockerContextParsingInfo {
  return {
    name: toDockerContextName(name),
    metadata: { description: toDescription(name) },
    endpoints: { docker: { host: toDockerHost(endpoint.socketPath) } },
  };
}
