import { type AnyColumn, Column, DurationColumn } from '@velkor-desktop/ui';
import { ACTIONS_WIDTH, STATUS_WIDTH } from '../engines/columnWidths.ts';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { byText } from '../text/byText.ts';
import PodContainersCell from './PodContainersCell.svelte';
import type { PodInfoUI } from './PodInfoUI.ts';
import PodListActionsCell from './PodListActionsCell.svelte';
import PodNameCell from './PodNameCell.svelte';
import PodStatusCell from './PodStatusCell.svelte';
import { PodUtils } from './PodUtils.ts';

const podUtils = new PodUtils();
const getCreation = (pod: PodInfoUI): number => podUtils.getUpDate(pod)?.getTime() ?? 0;

export const podColumns: readonly AnyColumn<PodInfoUI>[] = [
  new Column<PodInfoUI>('Status', {
    width: STATUS_WIDTH,
    align: 'center',
    renderer: PodStatusCell,
    comparator: byText(({ status }) => status, 'descending'),
  }),
  new Column<PodInfoUI>('Name', {
    width: 'minmax(3rem, 2fr)',
    renderer: PodNameCell,
    comparator: byText(({ name }) => name),
  }),
  environmentColumn<PodInfoUI>(),
  new Column<PodInfoUI>('Containers', {
    width: 'minmax(6.5rem, 1fr)',
    givesWay: 3,
    renderer: PodContainersCell,
    comparator: (first, second) => first.containers.length - second.containers.length,
    initialOrder: 'descending',
    overflow: true,
  }),
  new Column<PodInfoUI, Date | undefined>('Age', {
    width: 'minmax(5.5rem, 1fr)',
    givesWay: 4,
    renderer: DurationColumn,
    renderMapping: pod => podUtils.getUpDate(pod),
    comparator: (first, second) => getCreation(first) - getCreation(second),
  }),
  new Column<PodInfoUI>('Actions', {
    width: ACTIONS_WIDTH,
    align: 'right',
    renderer: PodListActionsCell,
    overflow: true,
  }),
];
