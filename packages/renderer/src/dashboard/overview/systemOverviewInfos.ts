/*
 * Keeps the overall health and its text in a store, which starts as progressing and is then filled
 * from `window.getDashboardSystemOverviewStatus`.
 */
import { HEALTH_MONITOR_STATUS } from '@velkor-desktop/core-api';
import type { SystemOverviewInfo } from '@velkor-desktop/core-api/system-overview-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

const { PROGRESSING, STABLE } = HEALTH_MONITOR_STATUS;
const STATUSES = Object.values(HEALTH_MONITOR_STATUS);

/** How all engines, clusters and machines are, in one line. */
export const systemOverviewInfos = writable<SystemOverviewInfo>({
  status: PROGRESSING,
  text: 'Initializing...',
});

new EventFedStore({
  name: 'system-overview',
  store: systemOverviewInfos,
  after: 'system-ready',
  events: ['dashboard:system-overview-status'],
  load: async () => {
    const { status, text } = await window.getDashboardSystemOverviewStatus();
    // A status that isn't among the known ones becomes stable, while its text is kept, so readers
    // can look up each status.
    return { status: STATUSES.includes(status) ? status : STABLE, text };
  },
}).setupWithPause();
