import type { HealthMonitorStatus } from './index.ts';

/** The health of all engines and clusters in one word and one line. */
export interface SystemOverviewInfo {
  status: HealthMonitorStatus;
  text: string;
}
