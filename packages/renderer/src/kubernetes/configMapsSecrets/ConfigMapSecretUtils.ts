/*
 * Derives from a config map or secret what its kind adds to a `KubernetesRow`; `toKubernetesRow`
 * puts `DELETING` over the fixed status of an object that is being deleted.
 */
import type { V1ConfigMap, V1Secret } from '@kubernetes/client-node';
import type { KubernetesRow } from '../KubernetesRow.ts';

export interface ConfigMapSecretUI extends KubernetesRow {
  /** "ConfigMap", or the secret's own type. */
  type: string;
  /** The names in `data`. */
  keys: readonly string[];
}

export function getConfigMapSecretUI(
  object: V1ConfigMap | V1Secret,
): Pick<ConfigMapSecretUI, 'status' | 'type' | 'keys'> {
  // Only the names in `data` are taken, not the values; without `data` there are none.
  return {
    status: 'RUNNING',
    type: ('type' in object && object.type) || 'ConfigMap',
    keys: Object.keys(object.data ?? {}),
  };
}
