/*
 * Defines the table of networks. Columns whose cells are components are built with Column
 * directly, the others through helpers shared with other code, and a click on the name is given
 * goToNetworkDetails.
 */
import { type AnyColumn, Column } from '@velkor-desktop/ui';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { nameColumn } from '../engines/nameColumn.ts';
import { byText } from '../text/byText.ts';
import { textColumn } from '../text/textColumn.ts';
import { goToNetworkDetails } from './goToNetworkDetails.ts';
import NetworkActions from './NetworkActions.svelte';
import NetworkIdCell from './NetworkIdCell.svelte';
import type { NetworkInfoUI } from './NetworkInfoUI.ts';

/**
 * The id brings its own comparator, as its cell is a component. The actions have none, so they
 * offer no order to sort by.
 */
export const networkColumns: readonly AnyColumn<NetworkInfoUI>[] = [
  nameColumn<NetworkInfoUI>(({ name }) => name, goToNetworkDetails),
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
