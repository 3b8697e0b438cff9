import type { Component } from 'svelte';

interface ColumnLook<T> {
  /** A grid track: "minmax(6rem, 2fr)", "70px". Its first length is the least that the column needs. */
  width?: string;
  /**
   * Where the table lacks room for all its columns, those with the highest number are left out first, and those with 1 only
   * when the names would be lost. `Infinity` is for one that shows nothing: it goes before names are shortened. Without a
   * number a column always stays.
   */
  givesWay?: number;
  align?: 'left' | 'center' | 'right';
  /** Ascending order; without it the column cannot be sorted. */
  comparator?: (first: T, second: T) => number;
  /** The order of the first sort by this column. */
  initialOrder?: 'ascending' | 'descending';
  /** Lets the content reach over the cell's edge. */
  overflow?: boolean;
  /** Clicks in this column never activate the row. */
  excludeFromRowClick?: boolean;
}

/** The component of the cells, and what it gets: by default the row's object itself. */
type ColumnContent<T, Value> =
  | { renderer?: Component<{ object: Value }>; renderMapping: (object: T) => Value }
  | { renderer?: Component<{ object: T }>; renderMapping?: undefined };

export type ColumnInformation<T, Value = T> = ColumnLook<T> & ColumnContent<T, Value>;

/** A column of any kind of value. */
export interface AnyColumn<T> {
  readonly title: string;
  readonly info: ColumnLook<T>;
  readonly cell: Component<{ object: T }> | undefined;
}

export class Column<T, Value = T> implements AnyColumn<T> {
  readonly title: string;
  readonly info: ColumnInformation<T, Value>;
  /** Shows one object of the table. */
  readonly cell: Component<{ object: T }> | undefined;

  constructor(title: string, info: ColumnInformation<T, Value>) {
    this.title = title;
    this.info = info;
    this.cell = createCell(info);
  }
}

function createCell<T, Value>(info: ColumnInformation<T, Value>): Component<{ object: T }> | undefined {
  if (!info.renderMapping) return info.renderer;
  const { renderer, renderMapping } = info;
  if (!renderer) return undefined;
  return (internals, props) => {
    const value = $derived(renderMapping(props.object));
    renderer(internals, {
      get object() {
        return value;
      },
    });
    return {};
  };
}
