/*
 * Defines the table columns for forwarded ports. Cells for status and ports get values that are
 * derived here, and the two port columns come from one function, so that they show and sort alike.
 */
import { faEthernet } from '@fortawesome/free-solid-svg-icons';
import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';
import { type AnyColumn, Column, SimpleColumn } from '@velkor-desktop/ui';
import { STATUS_WIDTH } from '../../engines/columnWidths.ts';
import StatusCell from '../../engines/StatusCell.svelte';
import { byText } from '../../text/byText.ts';
import { textColumn } from '../../text/textColumn.ts';
import PortForwardActionsCell from './PortForwardActionsCell.svelte';
import PortForwardNameCell from './PortForwardNameCell.svelte';

/**
 * The port argument is the field of the forward that the column shows, so a misspelt one doesn't
 * compile.
 */
const portColumn = (title: string, port: keyof ForwardConfig['forward'], width: string, givesWay: number) =>
  new Column<ForwardConfig, string>(title, {
    width,
    givesWay,
    renderer: SimpleColumn,
    renderMapping: ({ forward }) => String(forward[port]),
    // Compares the numbers and not the text in the cells: 9000 comes before 50000, while as text
    // it would come after.
    comparator: (first, second) => first.forward[port] - second.forward[port],
  });

/**
 * Status and Actions have no comparator, unlike Name and the ports.
 */
export const portForwardColumns: readonly AnyColumn<ForwardConfig>[] = [
  new Column('Status', {
    align: 'center',
    width: STATUS_WIDTH,
    givesWay: 1,
    renderer: StatusCell,
    // A forward carries no status of its own, so it is derived from the error: with a message
    // DEGRADED, without one or with an empty one RUNNING.
    renderMapping: ({ error }: ForwardConfig) => ({
      icon: faEthernet,
      status: error ? 'DEGRADED' : 'RUNNING',
    }),
  }),
  new Column<ForwardConfig>('Name', {
    width: 'minmax(3rem, 2fr)',
    renderer: PortForwardNameCell,
    comparator: byText(({ name }) => name),
  }),
  textColumn<ForwardConfig>('Type', ({ kind }) => kind, { width: '6.5rem', givesWay: 3 }),
  portColumn('Local Port', 'localPort', '7rem', 2),
  portColumn('Remote Port', 'remotePort', '8rem', 4),
  new Column<ForwardConfig>('Actions', {
    width: '4.5rem',
    align: 'right',
    renderer: PortForwardActionsCell,
    overflow: true,
  }),
];
