import { type AnyColumn, Column, DurationColumn } from '@velkor-desktop/ui';
import EngineNameCell from '../engines/EngineNameCell.svelte';
import ContainerImageCell from './ContainerImageCell.svelte';
import ContainerListActionsCell from './ContainerListActionsCell.svelte';
import ContainerNameCell from './ContainerNameCell.svelte';
import type { ContainerRow, ListedRecord } from './ContainerRow.svelte.ts';
import ContainerStatusCell from './ContainerStatusCell.svelte';
import { ContainerUtils } from './ContainerUtils.ts';

const containerUtils = new ContainerUtils();
// One collator for all: comparing texts without it is many times slower.
const { compare } = new Intl.Collator();

const renderMapping = (row: ContainerRow): ListedRecord => row.record;

const getState = (record: ListedRecord): string =>
  (containerUtils.isContainerInfoUI(record) ? record.state : record.status) ?? '';

const getImage = (record: ListedRecord): string =>
  containerUtils.isContainerInfoUI(record) ? record.image : '';

const getUpDate = ({ record }: ContainerRow): Date | undefined =>
  containerUtils.isContainerInfoUI(record) ? containerUtils.getUpDate(record) : undefined;

const byText =
  (getText: (record: ListedRecord) => string) =>
  (first: ContainerRow, second: ContainerRow): number =>
    compare(getText(first.record), getText(second.record));

const byState = byText(getState);

/** In a narrow window, what the details tell too gives way to the name. */
export const containerColumns: readonly AnyColumn<ContainerRow>[] = [
  new Column<ContainerRow, ListedRecord>('Status', {
    width: '70px',
    align: 'center',
    renderer: ContainerStatusCell,
    renderMapping,
    // So that what runs comes first.
    comparator: (first, second) => byState(second, first),
  }),
  new Column<ContainerRow, ListedRecord>('Name', {
    width: 'minmax(6.5rem, 2fr)',
    renderer: ContainerNameCell,
    renderMapping,
    comparator: byText(({ name }) => name),
  }),
  new Column<ContainerRow, ListedRecord>('Environment', {
    width: 'minmax(5.25rem, 1.5fr)',
    minTableWidth: 480,
    renderer: EngineNameCell,
    renderMapping,
    comparator: byText(({ engineId }) => engineId),
  }),
  new Column<ContainerRow, ListedRecord>('Image', {
    width: '2fr',
    minTableWidth: 740,
    renderer: ContainerImageCell,
    renderMapping,
    comparator: byText(getImage),
  }),
  new Column<ContainerRow, Date | undefined>('Uptime', {
    width: 'minmax(5.5rem, 1.2fr)',
    minTableWidth: 580,
    renderer: DurationColumn,
    renderMapping: getUpDate,
    comparator: (first, second) => getUptime(first) - getUptime(second),
  }),
  new Column<ContainerRow, ListedRecord>('Actions', {
    width: '150px',
    align: 'right',
    renderer: ContainerListActionsCell,
    renderMapping,
    overflow: true,
  }),
];

function getUptime(row: ContainerRow): number {
  const start = getUpDate(row);
  return start ? Date.now() - start.getTime() : 0;
}
