import { Column, SimpleColumn } from '@velkor-desktop/ui';
import { ageColumn } from '../../engines/ageColumn.ts';
import { byText } from '../../text/byText.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import type { CronJobUI } from './getCronJobUI.ts';

export const cronJobColumns = kubernetesColumns<CronJobUI>([
  new Column<CronJobUI, string>('Schedule', {
    renderer: SimpleColumn,
    renderMapping: ({ schedule }) => schedule,
    comparator: byText(({ schedule }) => schedule),
  }),
  ageColumn<CronJobUI>(({ lastScheduleTime }) => lastScheduleTime, {
    title: 'Last scheduled',
    width: 'minmax(8.75rem, 1fr)',
    minTableWidth: 700,
  }),
  new Column<CronJobUI, string>('Suspended', {
    width: 'minmax(6.5rem, 1fr)',
    minTableWidth: 760,
    renderer: SimpleColumn,
    renderMapping: ({ suspended }) => (suspended ? 'True' : 'False'),
    comparator: (first, second) => Number(first.suspended) - Number(second.suspended),
  }),
  new Column<CronJobUI, string>('Active', {
    minTableWidth: 760,
    renderer: SimpleColumn,
    renderMapping: ({ active }) => String(active),
    comparator: (first, second) => first.active - second.active,
  }),
]);
