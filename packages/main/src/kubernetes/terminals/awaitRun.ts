import type { V1ContainerRestartRule, V1ContainerStatus, V1Pod } from '@kubernetes/client-node';
import { readWatch } from '@velkor-desktop/system/readWatch';
import type { ClusterClient } from '../client/ClusterClient.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';

interface Container {
  namespace: string;
  podName: string;
  containerName: string;
}

/**
 * Waits until a container runs, or has run since it was restarted so many times, and answers with how often that is by now. Nothing
 * when it won't run again. Fails when the pod is gone.
 */
export async function awaitRun(
  client: ClusterClient,
  paths: ResourcePaths,
  { namespace, podName, containerName }: Container,
  restarts: number,
  signal: AbortSignal,
): Promise<number | undefined> {
  // Of a pod that is gone already, nothing would ever be told.
  await client.request(paths.objectOf('pods', namespace, podName), { signal });
  const query = { watch: true, fieldSelector: `metadata.name=${podName}` };
  const response = await client.stream(paths.listOf('pods', namespace), { query, signal });
  try {
    for await (const { type, object } of readWatch<V1Pod>(response)) {
      if (type === 'ERROR') break;
      const status = findStatus(object, containerName);
      if (!status || type === 'DELETED') return undefined;
      if (status.state?.running || status.restartCount > restarts) return status.restartCount;
      if (isOver(object, status)) return undefined;
    }
  } finally {
    response.destroy();
  }
  throw new Error('The cluster tells no longer what the pod does');
}

export function findStatus({ status = {} }: V1Pod, containerName: string): V1ContainerStatus | undefined {
  const { containerStatuses = [], initContainerStatuses = [] } = status;
  return [...containerStatuses, ...initContainerStatuses].find(({ name }) => name === containerName);
}

/** Whether a container has done its work, or has failed for good. */
function isOver({ spec, status }: V1Pod, { name, state }: V1ContainerStatus): boolean {
  if (status?.phase === 'Succeeded' || status?.phase === 'Failed') return true;
  if (!state?.terminated) return false;
  const { exitCode } = state.terminated;
  const initial = spec?.initContainers?.find(container => container.name === name);
  const own = initial ?? spec?.containers.find(container => container.name === name);
  if (own?.restartPolicyRules?.some(rule => applies(rule, exitCode))) return false;
  const policy = own?.restartPolicy ?? spec?.restartPolicy ?? 'Always';
  // Only those of the first containers that are to run beside the others start again after success.
  const isDone = policy === 'OnFailure' || (initial && !initial.restartPolicy);
  return policy === 'Never' || (exitCode === 0 && Boolean(isDone));
}

/** All that a rule can do is to have the container restarted. */
function applies({ exitCodes }: V1ContainerRestartRule, exitCode: number): boolean {
  return exitCodes?.values?.includes(exitCode) === (exitCodes?.operator === 'In');
}
