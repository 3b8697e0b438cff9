import type { ContextHealth } from '@velkor-desktop/core-api/kubernetes-monitoring';

/** Tells which clusters answer. */
export interface KubernetesHealths {
  getContextsHealths(): ContextHealth[];
}

/** Under this symbol the container holds what watches the clusters, where something does. */
export const KubernetesHealths = Symbol.for('KubernetesHealths');
