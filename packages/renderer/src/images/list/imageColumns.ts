import { type AnyColumn, Column, SimpleColumn } from '@velkor-desktop/ui';
import { ageColumn } from '../../engines/ageColumn.ts';
import { environmentColumn } from '../../engines/environmentColumn.ts';
import { byText } from '../../text/byText.ts';
import { textColumn } from '../../text/textColumn.ts';
import type { ImageInfoUI } from '../ImageInfoUI.ts';
import ImageActionsCell from './ImageActionsCell.svelte';
import ImageNameCell from './ImageNameCell.svelte';
import ImageStatusCell from './ImageStatusCell.svelte';

export const imageColumns: readonly AnyColumn<ImageInfoUI>[] = [
  new Column<ImageInfoUI>('Status', {
    width: '70px',
    align: 'center',
    renderer: ImageStatusCell,
    // So that what is used comes first.
    comparator: byText(({ status }) => status, 'descending'),
  }),
  new Column<ImageInfoUI>('Name', {
    width: 'minmax(6.5rem, 4fr)',
    renderer: ImageNameCell,
    comparator: byText(({ name }) => name),
  }),
  environmentColumn<ImageInfoUI>(),
  ageColumn<ImageInfoUI>(({ createdAt }) => new Date(createdAt * 1000), { minTableWidth: 700 }),
  new Column<ImageInfoUI, string>('Size', {
    width: 'minmax(5rem, 1fr)',
    minTableWidth: 620,
    align: 'right',
    renderer: SimpleColumn,
    renderMapping: ({ humanSize }) => humanSize,
    comparator: (first, second) => first.size - second.size,
    initialOrder: 'descending',
  }),
  textColumn<ImageInfoUI>('Arch', ({ arch }) => arch, {
    width: 'minmax(4.5rem, 1fr)',
    minTableWidth: 780,
    align: 'right',
  }),
  new Column<ImageInfoUI>('Actions', {
    width: '150px',
    align: 'right',
    renderer: ImageActionsCell,
    overflow: true,
  }),
];
