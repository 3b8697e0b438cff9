import type { V1Job } from '@kubernetes/client-node';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

export type JobCondition = keyof typeof STATUSES;

interface JobDetails extends KindDetails {
  condition: JobCondition;
  succeeded: number;
  completions: number;
}

export type JobUI = KubernetesRow & JobDetails;

const STATUSES = {
  completed: '',
  failed: 'DEGRADED',
  running: 'RUNNING',
  pending: 'STARTING',
  unknown: 'DEGRADED',
};

export function getJobUI(job: V1Job): JobDetails {
  const condition = getCondition(job);
  return {
    condition,
    status: STATUSES[condition],
    succeeded: job.status?.succeeded ?? 0,
    completions: job.spec?.completions ?? 0,
  };
}

function getCondition({ spec, status }: V1Job): JobCondition {
  if (!status) return 'unknown';
  const { active = 0, succeeded = 0, failed = 0, conditions = [] } = status;
  const has = (type: string): boolean =>
    conditions.some(condition => condition.type === type && condition.status === 'True');
  // The latter comes first, while its last pods end.
  if (has('Failed') || has('FailureTarget')) return 'failed';
  // A job that counts no completions is done once one pod has succeeded and none is left.
  const wanted = spec?.completions ?? succeeded + active;
  if (has('Complete') || (succeeded > 0 && succeeded >= wanted)) return 'completed';
  // A pod that has failed is replaced by another, after a while.
  return active > 0 || (failed > 0 && !has('Suspended')) ? 'running' : 'pending';
}
