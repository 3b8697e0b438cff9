/*
 * Reduces a deployment to a status word, two pod counts and its conditions sorted by type.
 */
import type { V1Deployment } from '@kubernetes/client-node';
import { byText } from '../../text/byText.ts';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

interface DeploymentCondition {
  type: string;
  reason?: string;
  message?: string;
}

interface DeploymentDetails extends KindDetails {
  /** How many there are to be. A cluster may refuse some. */
  replicas: number;
  ready: number;
  /** By their types. */
  conditions: readonly DeploymentCondition[];
}

export type DeploymentUI = KubernetesRow & DeploymentDetails;

export function getDeploymentUI({ spec, status }: V1Deployment): DeploymentDetails {
  const { replicas: created = 0, readyReplicas: ready = 0, conditions = [] } = status ?? {};
  // Without a wanted count, the number of pods that exist stands in for it.
  const { replicas = created } = spec ?? {};
  // No ready pod means STOPPED, even if some are wanted. With 3 wanted, 4 created and 3 ready it
  // is DEGRADED, since one isn't ready.
  return {
    status: ready === 0 ? 'STOPPED' : ready === created && ready >= replicas ? 'RUNNING' : 'DEGRADED',
    replicas,
    ready,
    conditions: conditions
      .map(({ type, reason, message }) => ({ type, reason, message }))
      .sort(byText(({ type }) => type)),
  };
}
