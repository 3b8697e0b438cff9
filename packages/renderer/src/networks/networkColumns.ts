import { type AnyColumn, Column, SimpleColumn } from '@velkor-desktop/ui';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { byText } from '../text/byText.ts';
import NetworkActions from './NetworkActions.svelte';
import NetworkIdCell from './NetworkIdCell.svelte';
import type { NetworkInfoUI } from './NetworkInfoUI.ts';
import NetworkNameCell from './NetworkNameCell.svelte';

export const networkColumns: readonly AnyColumn<NetworkInfoUI>[] = [
  new Column<NetworkInfoUI>('Name', {
    width: '2fr',
    renderer: NetworkNameCell,
    comparator: byText(({ name }) => name),
  }),
  new Column<NetworkInfoUI>('Id', {
    width: '100px',
    minTableWidth: 640,
    renderer: NetworkIdCell,
    comparator: byText(({ id }) => id, 'descending'),
  }),
  environmentColumn<NetworkInfoUI>(),
  new Column<NetworkInfoUI, string>('Driver', {
    minTableWidth: 560,
    renderer: SimpleColumn,
    renderMapping: ({ driver }) => driver,
    comparator: byText(({ driver }) => driver),
  }),
  new Column<NetworkInfoUI>('Actions', { align: 'right', renderer: NetworkActions, overflow: true }),
];
