import type { KubernetesObject } from '@kubernetes/client-node';
import type { CheckingState, ContextGeneralState } from '../kubernetes-monitoring.ts';
import type { KubernetesResourceName } from '../kubernetes-resources.ts';
import type { ForwardConfig } from '../port-forward.ts';

/** While `kubernetes.statesExperimental` is off: the objects of a resource that somebody has registered for. */
type ResourceListEvents = {
  [Name in KubernetesResourceName as `kubernetes-current-context-${Name}-update`]: [
    objects: KubernetesObject[],
  ];
};

export interface KubernetesEvents extends ResourceListEvents {
  /** The kubeconfig was loaded. */
  'kubeconfig-update': [];
  /** The contexts, or the current one or its namespace, changed. */
  'kubernetes-context-update': [];
  'kubernetes-port-forwards-update': [forwards: ForwardConfig[]];

  'kubernetes-contexts-healths': [];
  'kubernetes-contexts-permissions': [];
  'kubernetes-resources-count': [];
  'kubernetes-active-resources-count': [];

  /** These three only while `kubernetes.statesExperimental` is off. */
  'kubernetes-contexts-checking-state-update': [states: Map<string, CheckingState>];
  'kubernetes-contexts-general-state-update': [states: Map<string, ContextGeneralState>];
  'kubernetes-current-context-general-state-update': [state: ContextGeneralState];
}
