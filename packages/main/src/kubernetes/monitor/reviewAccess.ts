import type { V1ResourceAttributes, V1SelfSubjectAccessReview } from '@kubernetes/client-node';
import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import { isLoginFailure } from './ClusterConnection.ts';

/** Whether the user may watch a resource. */
export interface Access {
  resource: KubernetesResourceName;
  /** What the cluster was asked. */
  attrs: V1ResourceAttributes;
  permitted: boolean;
  reason?: string;
}

interface Review {
  client: ClusterClient;
  namespace: string;
  signal: AbortSignal;
}

const PATH = '/apis/authorization.k8s.io/v1/selfsubjectaccessreviews';
/** Nothing is changed, though it is sent like a change, for which the cluster may take longer. */
const LONGEST_ANSWER = 30_000;

/** Asks the cluster what the user may watch: once for everything, and for each resource only if that is denied. */
export async function reviewAccess(
  paths: ResourcePaths,
  resources: readonly KubernetesResourceName[],
  { client, namespace, signal }: Review,
): Promise<Access[]> {
  const ask = async (attrs: V1ResourceAttributes): Promise<Omit<Access, 'resource'>> => {
    const body = {
      apiVersion: 'authorization.k8s.io/v1',
      kind: 'SelfSubjectAccessReview',
      spec: { resourceAttributes: attrs },
    };
    try {
      const review = { method: 'POST', body, signal, timeout: LONGEST_ANSWER } as const;
      const { status } = await client.request<V1SelfSubjectAccessReview>(PATH, review);
      return { attrs, permitted: status?.allowed === true && !status.denied, reason: status?.reason };
    } catch (error: unknown) {
      if (!(error instanceof ClusterError) || isLoginFailure(error)) throw error;
      // It was there a moment ago, and will say so when something else is refused.
      console.warn(`${client.address} doesn't say whether ${attrs.resource} may be watched`, error);
      return { attrs, permitted: true };
    }
  };

  const reviewAll = async (all: readonly KubernetesResourceName[], place: { namespace?: string }) => {
    const everything = await ask({ ...place, group: '*', resource: '*', verb: 'watch' });
    return Promise.all(
      all.map(async resource => ({
        resource,
        ...(everything.permitted
          ? everything
          : await ask({ ...place, group: paths.groupOf(resource), resource, verb: 'watch' })),
      })),
    );
  };

  const { true: clusterWide = [], false: inNamespace = [] } = Object.groupBy(
    resources,
    resource => `${paths.isClusterWide(resource)}`,
  );
  return (await Promise.all([reviewAll(inNamespace, { namespace }), reviewAll(clusterWide, {})])).flat();
}
