/*
 * Joins what is known of healths, permissions and counts into the state of one context, matching
 * entries by context name and resource name. The text on forbidden resources is then built from
 * that state alone.
 */
import type {
  ContextHealth,
  ContextPermission,
  ResourceCount,
} from '@velkor-desktop/core-api/kubernetes-monitoring';

interface Known {
  healths: readonly ContextHealth[];
  permissions: readonly ContextPermission[];
  counts: readonly ResourceCount[];
}

interface ResourceState {
  count?: number;
  permitted: boolean;
}

/** What a context's card shows of its cluster. */
export interface ContextState {
  reachable: boolean;
  offline: boolean;
  /** Somebody has looked at the cluster. */
  known: boolean;
  checking: boolean;
  pods: ResourceState;
  deployments: ResourceState;
  errorMessage?: string;
  loginPrompt?: string;
}

export function describeContextState(name: string, { healths, permissions, counts }: Known): ContextState {
  const health = healths.find(({ contextName }) => contextName === name);
  const describe = (resource: string): ResourceState => {
    const isIt = (entry: ContextPermission | ResourceCount): boolean =>
      entry.contextName === name && entry.resourceName === resource;
    // Without an entry a resource counts as forbidden, but its count stays undefined, so "not
    // counted" differs from 0.
    return { count: counts.find(isIt)?.count, permitted: permissions.find(isIt)?.permitted ?? false };
  };
  return {
    reachable: health?.reachable ?? false,
    offline: health?.offline ?? false,
    known: health !== undefined,
    checking: health?.checking ?? false,
    pods: describe('pods'),
    deployments: describe('deployments'),
    errorMessage: health?.errorMessage,
    loginPrompt: health?.loginPrompt,
  };
}

/** "Pods are not accessible"; empty when the user may see both. */
export function describeForbidden({ pods, deployments }: ContextState): string {
  // With pods permitted and deployments not, the list is just Deployments; with neither, the text
  // begins "Pods and Deployments".
  const forbidden = [...(pods.permitted ? [] : ['Pods']), ...(deployments.permitted ? [] : ['Deployments'])];
  return forbidden.length > 0 ? `${forbidden.join(' and ')} are not accessible` : '';
}
