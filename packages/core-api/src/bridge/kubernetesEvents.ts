import type { ForwardConfig } from '../port-forward.ts';

export interface KubernetesEvents {
  /** The kubeconfig was loaded. */
  'kubeconfig-update': [];
  /** The contexts, or the current one or its namespace, changed. */
  'kubernetes-context-update': [];
  'kubernetes-port-forwards-update': [forwards: ForwardConfig[]];

  'kubernetes-contexts-healths': [];
  'kubernetes-contexts-permissions': [];
  'kubernetes-resources-count': [];
  'kubernetes-active-resources-count': [];
}
