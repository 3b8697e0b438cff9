import { type AnyColumn, Column, SimpleColumn } from '@velkor-desktop/ui';
import { ageColumn } from '../engines/ageColumn.ts';
import { STATUS_WIDTH } from '../engines/columnWidths.ts';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { byText } from '../text/byText.ts';
import VolumeActionsCell from './VolumeActionsCell.svelte';
import type { VolumeInfoUI } from './VolumeInfoUI.ts';
import VolumeNameCell from './VolumeNameCell.svelte';
import VolumeStatusCell from './VolumeStatusCell.svelte';

export const volumeColumns: readonly AnyColumn<VolumeInfoUI>[] = [
  new Column<VolumeInfoUI>('Status', {
    width: STATUS_WIDTH,
    align: 'center',
    renderer: VolumeStatusCell,
    comparator: byText(({ status }) => status, 'descending'),
  }),
  new Column<VolumeInfoUI>('Name', {
    width: 'minmax(3rem, 3fr)',
    renderer: VolumeNameCell,
    comparator: byText(({ shortName }) => shortName),
  }),
  environmentColumn<VolumeInfoUI>(),
  ageColumn<VolumeInfoUI>(({ created }) => (created ? new Date(created) : undefined)),
  new Column<VolumeInfoUI, string>('Size', {
    width: 'minmax(5rem, 1fr)',
    givesWay: 3,
    align: 'right',
    renderer: SimpleColumn,
    renderMapping: ({ humanSize }) => humanSize,
    comparator: (first, second) => first.size - second.size,
    initialOrder: 'descending',
  }),
  new Column<VolumeInfoUI>('Actions', {
    width: 'minmax(3.5rem, 1fr)',
    align: 'right',
    renderer: VolumeActionsCell,
    overflow: true,
  }),
];
