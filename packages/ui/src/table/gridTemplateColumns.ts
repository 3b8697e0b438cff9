import type { AnyColumn } from './Column.svelte.ts';

interface Edges {
  selectable: boolean;
  /** The header's last cell holds the control of the column layout. */
  settings: boolean;
}

const EXPANDER = 20;
const SELECTION = 32;

const getEnd = ({ settings }: Edges): number => (settings ? 32 : 5);

/** The pixels that the columns don't get. */
export function getEdgeWidth(edges: Edges): number {
  return EXPANDER + (edges.selectable ? SELECTION : 0) + getEnd(edges);
}

/** The grid tracks that the header and all rows of a table share. */
export function gridTemplateColumns(columns: readonly AnyColumn<never>[], edges: Edges): string {
  const start = edges.selectable ? [EXPANDER, SELECTION] : [EXPANDER];
  const widths = columns.map(({ info }) => info.width ?? '1fr');
  return [...start.map(width => `${width}px`), ...widths, `${getEnd(edges)}px`].join(' ');
}
