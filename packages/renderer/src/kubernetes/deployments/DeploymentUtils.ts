import type { V1Deployment } from '@kubernetes/client-node';
import { byText } from '../../text/byText.ts';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

interface DeploymentCondition {
  type: string;
  reason?: string;
  message?: string;
}

interface DeploymentDetails extends KindDetails {
  replicas: number;
  ready: number;
  /** By their types. */
  conditions: readonly DeploymentCondition[];
}

export type DeploymentUI = KubernetesRow & DeploymentDetails;

export function getDeploymentUI({ status }: V1Deployment): DeploymentDetails {
  const { replicas = 0, readyReplicas: ready = 0, conditions = [] } = status ?? {};
  return {
    status: ready === 0 ? 'STOPPED' : ready === replicas ? 'RUNNING' : 'DEGRADED',
    replicas,
    ready,
    conditions: conditions
      .map(({ type, reason, message }) => ({ type, reason, message }))
      .sort(byText(({ type }) => type)),
  };
}
