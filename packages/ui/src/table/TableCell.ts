import type { Component } from 'svelte';
import type { AnyColumn } from './Column.svelte.ts';

/** What the cells of one column have in common. */
export interface TableCell<T> {
  title: string;
  Content: Component<{ object: T }> | undefined;
  classes: string;
}

export const ALIGNMENTS = { left: 'justify-start', center: 'justify-center', right: 'justify-end' };

/** @param spansSettings the last cell takes the header's settings track as well */
export function getTableCells<T>(columns: readonly AnyColumn<T>[], spansSettings: boolean): TableCell<T>[] {
  return columns.map(({ title, info, cell }, position) => {
    const classes = [
      'flex min-w-0 items-center px-1.5',
      ALIGNMENTS[info.align ?? 'left'],
      info.excludeFromRowClick
        ? 'group-data-[clickable=true]/row:cursor-default'
        : 'group-data-[clickable=false]/row:opacity-50 group-data-[clickable=true]/row:group-hover/row:bg-(--kx-content-card-hover-bg)',
    ];
    // A long text gets shorter instead of covering the next column.
    if (info.align !== 'right') classes.push('*:min-w-0');
    if (!info.overflow) classes.push('overflow-hidden');
    if (spansSettings && position === columns.length - 1) classes.push('col-span-2');
    return { title, Content: cell, classes: classes.join(' ') };
  });
}
