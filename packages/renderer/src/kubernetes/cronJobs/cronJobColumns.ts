/*
 * Defines the columns that are particular to cron jobs and hands them to `kubernetesColumns`,
 * which makes the whole list of columns out of them.
 */
import { Column, SimpleColumn } from '@velkor-desktop/ui';
import { ageColumn } from '../../engines/ageColumn.ts';
import { textColumn } from '../../text/textColumn.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import type { CronJobUI } from './CronJobUtils.ts';

export const cronJobColumns = kubernetesColumns<CronJobUI>([
  textColumn<CronJobUI>('Schedule', ({ schedule }) => schedule, {
    width: 'minmax(5.25rem, 1fr)',
    givesWay: 3,
  }),
  ageColumn<CronJobUI>(({ lastScheduleTime }) => lastScheduleTime, {
    title: 'Last scheduled',
    width: 'minmax(5.35rem, 1fr)',
    givesWay: 5,
  }),
  new Column<CronJobUI, string>('Suspended', {
    width: 'minmax(5.4rem, 1fr)',
    givesWay: 2,
    renderer: SimpleColumn,
    renderMapping: ({ suspended }) => (suspended ? 'True' : 'False'),
    // Compares as 0 and 1, so in ascending order the jobs that aren't suspended come first.
    comparator: (first, second) => Number(first.suspended) - Number(second.suspended),
  }),
  new Column<CronJobUI, string>('Active', {
    width: 'minmax(3.75rem, 1fr)',
    givesWay: 5,
    renderer: SimpleColumn,
    renderMapping: ({ active }) => String(active),
    // Compares the numbers, not the text that is rendered: 9 comes before 10, while as text "10"
    // would come before "9".
    comparator: (first, second) => first.active - second.active,
  }),
]);
