import type { KubernetesObject } from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { RowObject } from '@velkor-desktop/ui';

/** What the lists and details pages show of an object, whatever its kind. */
export interface KubernetesRow extends RowObject {
  kind: string;
  uid: string;
  name: string;
  /** Nothing for what belongs to the whole cluster. */
  namespace?: string;
  created?: Date;
  status: string;
  /** Where the object was when it was read: what is done to it happens there, or not at all. */
  scope: KubernetesScope;
}

/** What only the object's kind can tell. */
export type KindDetails = Pick<KubernetesRow, 'status'>;

export function toKubernetesRow<Details extends KindDetails>(
  { kind = '', metadata = {} }: KubernetesObject,
  scope: KubernetesScope,
  details: Details,
): KubernetesRow & Details {
  const { uid = '', name = '', namespace, creationTimestamp, deletionTimestamp } = metadata;
  // It comes as text, whatever the client library's types say.
  const created = creationTimestamp && new Date(creationTimestamp);
  const row = { kind, uid, name, namespace, created, scope, ...details };
  // Something may still have to be done before it is gone, by whomever it is deleted.
  return deletionTimestamp ? { ...row, status: 'DELETING' } : row;
}
