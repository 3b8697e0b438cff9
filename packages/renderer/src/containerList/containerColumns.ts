/*
 * Defines the columns of the containers table, whose rows are either single containers or groups.
 * A type check on each record decides what a cell gets: a group shows the pod icon and its own
 * status, and has neither image nor uptime. The mapping functions serve both display and sorting
 * where possible, so the two agree.
 */
import { type AnyColumn, Column, DurationColumn } from '@velkor-desktop/ui';
import type { ListedRecord } from '../containers/ContainerInfoUI.ts';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { ACTIONS_WIDTH } from '../engines/columnWidths.ts';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { statusColumn } from '../engines/statusColumn.ts';
import PodIcon from '../icons/PodIcon.svelte';
import { byText } from '../text/byText.ts';
import ContainerImageCell from './ContainerImageCell.svelte';
import ContainerListActionsCell from './ContainerListActionsCell.svelte';
import ContainerNameCell from './ContainerNameCell.svelte';

const containerUtils = new ContainerUtils();
const getImage = (record: ListedRecord): string =>
  containerUtils.isContainerInfoUI(record) ? record.image : '';

/**
 * `undefined` for groups, which have no start of their own.
 */
const getUpDate = (record: ListedRecord): Date | undefined =>
  containerUtils.isContainerInfoUI(record) ? containerUtils.getUpDate(record) : undefined;

export const containerColumns: readonly AnyColumn<ListedRecord>[] = [
  statusColumn<ListedRecord>(record =>
    containerUtils.isContainerInfoUI(record)
      ? { icon: record.icon, status: record.state }
      : { icon: PodIcon, status: record.status ?? '' },
  ),
  new Column<ListedRecord>('Name', {
    width: 'minmax(3rem, 2fr)',
    renderer: ContainerNameCell,
    comparator: byText(({ name }) => name),
  }),
  environmentColumn<ListedRecord>(),
  new Column<ListedRecord>('Image', {
    width: 'minmax(6rem, 2fr)',
    givesWay: 4,
    renderer: ContainerImageCell,
    comparator: byText(getImage),
  }),
  new Column<ListedRecord, Date | undefined>('Uptime', {
    width: 'minmax(5.5rem, 1.2fr)',
    givesWay: 3,
    renderer: DurationColumn,
    renderMapping: getUpDate,
    // Compares durations, not dates: in ascending order, what started last comes first.
    comparator: (first, second) => getUptime(first) - getUptime(second),
  }),
  new Column<ListedRecord>('Actions', {
    width: ACTIONS_WIDTH,
    align: 'right',
    renderer: ContainerListActionsCell,
    overflow: true,
  }),
];

function getUptime(row: ListedRecord): number {
  const start = getUpDate(row);
  // In milliseconds, so a start 90 seconds ago gives 90000. Rows without a start count as 0 and
  // sort next to those just started.
  return start ? Date.now() - start.getTime() : 0;
}
