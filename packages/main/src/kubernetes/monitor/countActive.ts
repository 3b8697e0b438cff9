/*
 * Tallies an informer's known objects afresh on each call, narrowing them by kind before looking
 * at their spec or status.
 */
import type { KubernetesObject, V1Deployment, V1Node } from '@kubernetes/client-node';
import type { ResourceInformer } from './ResourceInformer.ts';

/** How many objects are at work. Nothing for resources whose objects always are. */
export function countActive({ resource, objects }: ResourceInformer): number | undefined {
  const all = [...objects.values()];
  // The kind is there to compare because the informer fills it in when it stores an object.
  if (resource === 'deployments') return all.filter(isDeployment).filter(isWanted).length;
  if (resource === 'nodes') return all.filter(isNode).filter(isReady).length;
  return undefined;
}

const isDeployment = (object: KubernetesObject): object is V1Deployment => object.kind === 'Deployment';
const isNode = (object: KubernetesObject): object is V1Node => object.kind === 'Node';

/**
 * Without a spec or a replica count it counts as zero, like one scaled down.
 */
const isWanted = ({ spec }: V1Deployment): boolean => (spec?.replicas ?? 0) > 0;
const isReady = ({ status }: V1Node): boolean =>
  Boolean(status?.conditions?.some(condition => condition.type === 'Ready' && condition.status === 'True'));
