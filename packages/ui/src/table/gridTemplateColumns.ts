import type { AnyColumn } from './Column.svelte.ts';

interface Tracks {
  columns: readonly AnyColumn<never>[];
  selectable: boolean;
  /** The header's last cell holds the control of the column layout. */
  settings: boolean;
}

/** The grid tracks that the header and all rows of a table share. */
export function gridTemplateColumns({ columns, selectable, settings }: Tracks): string {
  const expander = '20px';
  const selection = selectable ? ['32px'] : [];
  const widths = columns.map(({ info }) => info.width ?? '1fr');
  return [expander, ...selection, ...widths, settings ? '32px' : '5px'].join(' ');
}
