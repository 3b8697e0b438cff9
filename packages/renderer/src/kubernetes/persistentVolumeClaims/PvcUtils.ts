/*
 * Turns a claim from the cluster into the fields that its row shows, with empty text or an empty
 * list for what the claim lacks.
 */
import type { V1PersistentVolumeClaim } from '@kubernetes/client-node';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

interface PvcDetails extends KindDetails {
  storageClass: string;
  accessModes: readonly string[];
  /** As it was asked for: "1Gi". */
  size: string;
}

export type PvcUI = KubernetesRow & PvcDetails;

/**
 * A phase that isn't here, such as "Pending", gives STOPPED, as does a missing one.
 */
const STATUSES = new Map([
  ['Bound', 'RUNNING'],
  ['Lost', 'DEGRADED'],
]);

export function getPVCUI({ spec, status }: V1PersistentVolumeClaim): PvcDetails {
  return {
    status: STATUSES.get(status?.phase ?? '') ?? 'STOPPED',
    storageClass: spec?.storageClassName ?? '',
    accessModes: spec?.accessModes ?? [],
    size: spec?.resources?.requests?.storage ?? '',
  };
}
