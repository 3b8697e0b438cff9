import { type AnyColumn, Column } from '@velkor-desktop/ui';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { byText } from '../text/byText.ts';
import { textColumn } from '../text/textColumn.ts';
import NetworkActions from './NetworkActions.svelte';
import NetworkIdCell from './NetworkIdCell.svelte';
import type { NetworkInfoUI } from './NetworkInfoUI.ts';
import NetworkNameCell from './NetworkNameCell.svelte';

export const networkColumns: readonly AnyColumn<NetworkInfoUI>[] = [
  new Column<NetworkInfoUI>('Name', {
    width: 'minmax(3rem, 2fr)',
    renderer: NetworkNameCell,
    comparator: byText(({ name }) => name),
  }),
  new Column<NetworkInfoUI>('Id', {
    width: '100px',
    givesWay: 4,
    renderer: NetworkIdCell,
    comparator: byText(({ id }) => id, 'descending'),
  }),
  environmentColumn<NetworkInfoUI>(),
  textColumn<NetworkInfoUI>('Driver', ({ driver }) => driver, { givesWay: 3 }),
  new Column<NetworkInfoUI>('Actions', { align: 'right', renderer: NetworkActions, overflow: true }),
];
