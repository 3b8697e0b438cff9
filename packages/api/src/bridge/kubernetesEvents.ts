import type { CheckingState, ContextGeneralState } from '../kubernetes-context.ts';
import type { KubernetesResourceName, KubernetesResources } from '../kubernetes-resources.ts';
import type { ForwardConfig } from '../port-forward.ts';

/** All objects of a resource in the current context. */
type CurrentContextEvents = {
  [Name in KubernetesResourceName as `kubernetes-current-context-${Name}-update`]: [
    objects: KubernetesResources[Name][],
  ];
};

/** A watched resource of some context changed. */
type ResourceEvents = { [Name in KubernetesResourceName as `kubernetes-update-${Name}`]: [] };

export interface KubernetesEvents extends CurrentContextEvents, ResourceEvents {
  /** The kubeconfig was loaded. */
  'kubeconfig-update': [];
  /** The contexts, or the current one or its namespace, changed. */
  'kubernetes-context-update': [];
  'kubernetes-port-forwards-update': [forwards: ForwardConfig[]];

  // While `kubernetes.statesExperimental` is off; the records are by context name.
  'kubernetes-contexts-checking-state-update': [states: Record<string, CheckingState>];
  'kubernetes-contexts-general-state-update': [states: Record<string, ContextGeneralState>];
  'kubernetes-current-context-general-state-update': [state: ContextGeneralState];

  // While it is on.
  'kubernetes-contexts-healths': [];
  'kubernetes-contexts-permissions': [];
  'kubernetes-resources-count': [];
  'kubernetes-active-resources-count': [];
}
