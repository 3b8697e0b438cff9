import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';
import { type AnyColumn, Column, SimpleColumn } from '@velkor-desktop/ui';
import { byText } from '../../text/byText.ts';
import PortForwardActionsCell from './PortForwardActionsCell.svelte';
import PortForwardNameCell from './PortForwardNameCell.svelte';
import PortForwardStatusCell from './PortForwardStatusCell.svelte';

const portColumn = (title: string, port: keyof ForwardConfig['forward']) =>
  new Column<ForwardConfig, string>(title, {
    renderer: SimpleColumn,
    renderMapping: ({ forward }) => String(forward[port]),
    comparator: (first, second) => first.forward[port] - second.forward[port],
  });

export const portForwardColumns: readonly AnyColumn<ForwardConfig>[] = [
  new Column<ForwardConfig>('Status', { align: 'center', width: '70px', renderer: PortForwardStatusCell }),
  new Column<ForwardConfig>('Name', {
    width: '2fr',
    renderer: PortForwardNameCell,
    comparator: byText(({ name }) => name),
  }),
  new Column<ForwardConfig, string>('Type', {
    renderer: SimpleColumn,
    renderMapping: ({ kind }) => kind,
    comparator: byText(({ kind }) => kind),
  }),
  portColumn('Local Port', 'localPort'),
  portColumn('Remote Port', 'remotePort'),
  new Column<ForwardConfig>('Actions', { align: 'right', renderer: PortForwardActionsCell, overflow: true }),
];
