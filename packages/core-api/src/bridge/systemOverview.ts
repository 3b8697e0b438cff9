import type { SystemOverviewInfo } from '../system-overview-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const systemOverview = area('dashboard', {
  getDashboardSystemOverviewStatus: request<[], SystemOverviewInfo>('getSystemOverviewStatus'),
});
