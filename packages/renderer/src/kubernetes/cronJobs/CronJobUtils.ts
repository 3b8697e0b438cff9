/*
 * Reduces a cron job of the cluster to the fields that its row shows, with defaults for a missing
 * spec or status.
 */
import type { V1CronJob } from '@kubernetes/client-node';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

interface CronJobDetails extends KindDetails {
  schedule: string;
  suspended: boolean;
  lastScheduleTime?: Date;
  /** How many of its jobs run. */
  active: number;
}

export type CronJobUI = KubernetesRow & CronJobDetails;

export function getCronJobUI({ spec, status }: V1CronJob): CronJobDetails {
  // Stays undefined for a job that was never scheduled, as `new Date(undefined)` would be an
  // invalid date.
  const { lastScheduleTime } = status ?? {};
  return {
    status: 'RUNNING',
    schedule: spec?.schedule ?? '',
    suspended: spec?.suspend ?? false,
    lastScheduleTime: lastScheduleTime && new Date(lastScheduleTime),
    active: status?.active?.length ?? 0,
  };
}
