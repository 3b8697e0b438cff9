import type { V1Deployment, V1LabelSelector, V1Pod, V1PodList, V1Service } from '@kubernetes/client-node';
import { listPodContainers } from '@velkor-desktop/core-api/listPodContainers';
import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';
import type { ClusterClient } from '../client/ClusterClient.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';

/** The port of a pod that a forward leads to. */
export interface ForwardTarget {
  podName: string;
  namespace: string;
  port: number;
}

/**
 * Finds a pod for a forward: the named one, or one of those that a deployment or a service has.
 * @param silentPod gave no answer, so that the next one gets its turn
 */
export async function getForwardingSetup(
  client: ClusterClient,
  paths: ResourcePaths,
  { kind, name, namespace, forward: { remotePort } }: Omit<ForwardConfig, 'id'>,
  silentPod?: string,
): Promise<ForwardTarget> {
  const read = <Result>(resource: 'pods' | 'deployments' | 'services'): Promise<Result> =>
    client.request(paths.objectOf(resource, namespace, name));
  const findPod = async (selector: V1LabelSelector | undefined): Promise<V1Pod> => {
    const labelSelector = toLabelSelector(selector);
    if (!labelSelector) throw new Error('Found undefined selector.');
    const { items } = await client.request<V1PodList>(paths.listOf('pods', namespace), {
      query: { labelSelector },
    });
    const ready = items.filter(isReady);
    const candidates = ready.length > 0 ? ready : items;
    const last = candidates.findIndex(({ metadata }) => metadata?.name === silentPod);
    const pod = candidates[(last + 1) % candidates.length];
    if (!pod) throw new Error('Found undefined Pod.');
    return pod;
  };
  const target = (pod: V1Pod, port: number): ForwardTarget => {
    if (!pod.metadata?.name) throw new Error('Found undefined Pod name.');
    return { podName: pod.metadata.name, namespace, port };
  };

  switch (kind) {
    case 'pod':
      return target(await read<V1Pod>('pods'), remotePort);
    case 'deployment': {
      const { spec } = await read<V1Deployment>('deployments');
      return target(await findPod(spec?.selector), remotePort);
    }
    case 'service': {
      const service = await read<V1Service>('services');
      const pod = await findPod({ matchLabels: service.spec?.selector });
      return target(pod, getTargetPort(service, pod, remotePort));
    }
    default:
      throw new Error(`Workload kind '${kind}' currently not supported.`);
  }
}

/** As lists are asked for it. */
function toLabelSelector({ matchLabels = {}, matchExpressions = [] }: V1LabelSelector = {}): string {
  const conditions = matchExpressions.map(({ key, operator, values = [] }) => {
    if (operator === 'Exists') return key;
    if (operator === 'DoesNotExist') return `!${key}`;
    return `${key} ${operator.toLowerCase()} (${values.join()})`;
  });
  return [...Object.entries(matchLabels).map(([key, value]) => `${key}=${value}`), ...conditions].join();
}

/** One that answers is better than one that is just starting or ending. */
function isReady({ metadata, status }: V1Pod): boolean {
  const ready = status?.conditions?.some(({ type, status: value }) => type === 'Ready' && value === 'True');
  return Boolean(ready) && !metadata?.deletionTimestamp;
}

/** Services name the pods' port by its number or by its name. */
function getTargetPort({ spec }: V1Service, pod: V1Pod, servicePort: number): number {
  if (!spec?.ports) throw new Error('Found undefined ports.');
  const port = spec.ports.find(candidate => candidate.port === servicePort);
  const targetPort = port && (port.targetPort ?? port.port);
  if (!targetPort) throw new Error('Failed to map remote port to target Service port.');
  if (typeof targetPort === 'number') return targetPort;
  const ports = listPodContainers(pod.spec).flatMap(container => container.ports ?? []);
  const named = ports.find(({ name }) => name === targetPort);
  if (!named) throw new Error('Failed to locate Service port in container spec.');
  return named.containerPort;
}
