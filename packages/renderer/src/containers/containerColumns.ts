/*
 * Describes the columns of a table whose rows are containers or other listed records, which have a
 * status instead of a state. Small getters even out that difference, so that the comparators
 * needn't know which kind of row they get. Comparators give the ascending order, while cells are
 * drawn by the renderers.
 */
import { type AnyColumn, Column, DurationColumn } from '@velkor-desktop/ui';
import EngineNameCell from '../engines/EngineNameCell.svelte';
import ContainerImageCell from './ContainerImageCell.svelte';
import type { ListedRecord } from './ContainerInfoUI.ts';
import ContainerListActionsCell from './ContainerListActionsCell.svelte';
import ContainerNameCell from './ContainerNameCell.svelte';
import ContainerStatusCell from './ContainerStatusCell.svelte';
import { ContainerUtils } from './ContainerUtils.ts';

const containerUtils = new ContainerUtils();
// One collator for all: comparing texts without it is many times slower.
const { compare } = new Intl.Collator();

/**
 * The fallback covers both kinds of record, since the collator would compare a missing value as
 * the text "undefined".
 */
const getState = (record: ListedRecord): string =>
  (containerUtils.isContainerInfoUI(record) ? record.state : record.status) ?? '';

const getImage = (record: ListedRecord): string =>
  containerUtils.isContainerInfoUI(record) ? record.image : '';

const getUpDate = (record: ListedRecord): Date | undefined =>
  containerUtils.isContainerInfoUI(record) ? containerUtils.getUpDate(record) : undefined;

/**
 * Takes the getter first, so that a column can be given a finished comparator.
 */
const byText =
  (getText: (record: ListedRecord) => string) =>
  (first: ListedRecord, second: ListedRecord): number =>
    compare(getText(first), getText(second));

const byState = byText(getState);

/** In a narrow window, what the details tell too gives way to the name. */
export const containerColumns: readonly AnyColumn<ListedRecord>[] = [
  new Column<ListedRecord>('Status', {
    width: '70px',
    align: 'center',
    renderer: ContainerStatusCell,
    // So that what runs comes first.
    comparator: (first, second) => byState(second, first),
  }),
  new Column<ListedRecord>('Name', {
    width: 'minmax(6.5rem, 2fr)',
    renderer: ContainerNameCell,
    comparator: byText(({ name }) => name),
  }),
  new Column<ListedRecord>('Environment', {
    width: 'minmax(5.25rem, 1.5fr)',
    minTableWidth: 480,
    renderer: EngineNameCell,
    comparator: byText(({ engineId }) => engineId),
  }),
  new Column<ListedRecord>('Image', {
    width: '2fr',
    minTableWidth: 740,
    renderer: ContainerImageCell,
    comparator: byText(getImage),
  }),
  new Column<ListedRecord, Date | undefined>('Uptime', {
    width: 'minmax(5.5rem, 1.2fr)',
    minTableWidth: 580,
    renderer: DurationColumn,
    renderMapping: getUpDate,
    // Ascending means shortest uptime first: a container started 10 seconds ago (10000) precedes
    // one started a minute ago (60000).
    comparator: (first, second) => getUptime(first) - getUptime(second),
  }),
  new Column<ListedRecord>('Actions', {
    width: '150px',
    align: 'right',
    renderer: ContainerListActionsCell,
    overflow: true,
  }),
];

function getUptime(row: ListedRecord): number {
  const start = getUpDate(row);
  // Without a start date a row counts as 0, which sorts it with those that have only just started
  // and keeps NaN out of the comparator.
  return start ? Date.now() - start.getTime() : 0;
}
