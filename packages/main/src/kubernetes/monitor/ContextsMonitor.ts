import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import type { kubernetes } from '@velkor-desktop/core-api/bridge/kubernetes';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { ResourceChanges } from '@velkor-desktop/core-api/kubernetes-monitoring';
import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import type { KubernetesHealths } from '../KubernetesHealths.ts';
import type { Kubeconfig } from '../kubeconfig/Kubeconfig.ts';

type Answers = HandlersOf<typeof kubernetes>;

/** What the page asks about the clusters' states. Those of the generation that isn't in use know nothing. */
export type ContextsQueries = Pick<
  Answers,
  | 'getContextsGeneralState'
  | 'getCurrentContextGeneralState'
  | 'registerGetCurrentContextResources'
  | 'unregisterGetCurrentContextResources'
  | 'refreshContextState'
  | 'getContextsPermissions'
  | 'getResourcesCount'
  | 'getActiveResourcesCount'
  | 'getResources'
  | 'getTroubleshootingInformation'
>;

/** Watches the clusters of a kubeconfig. It tells the page of changes through the `ApiSender` that it was given. */
export interface ContextsMonitor extends Partial<ContextsQueries & KubernetesHealths> {
  /** Settles when it has taken the kubeconfig, whose current context has the namespace that is watched. */
  update(kubeconfig: Kubeconfig): Promise<void>;
  /** Tells all objects of a resource once, and then what changes, until the signal is aborted. */
  followResources?(
    scope: KubernetesScope,
    resourceName: KubernetesResourceName,
    onChanges: (changes: ResourceChanges) => Promise<void>,
    signal: AbortSignal,
  ): Promise<void>;
  dispose(): void;
}
