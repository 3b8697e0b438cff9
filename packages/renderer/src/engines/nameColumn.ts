import { type AnyColumn, Column } from '@velkor-desktop/ui';
import type { ComponentProps } from 'svelte';
import { byText } from '../text/byText.ts';
import ObjectNameCell from './ObjectNameCell.svelte';

interface NameColumnOptions<Listed> {
  /** What stands below the name, in smaller letters. */
  getDetail?: (listed: Listed) => string | undefined;
  width?: string;
  initialOrder?: 'descending';
}

/** Names the listed objects; a click on a name shows the object's own page. */
export function nameColumn<Listed>(
  getName: (listed: Listed) => string,
  open: (listed: Listed) => void,
  { getDetail, width = 'minmax(3rem, 2fr)', initialOrder }: NameColumnOptions<Listed> = {},
): AnyColumn<Listed> {
  return new Column<Listed, ComponentProps<typeof ObjectNameCell>['object']>('Name', {
    width,
    initialOrder,
    renderer: ObjectNameCell,
    renderMapping: listed => ({
      name: getName(listed),
      detail: getDetail?.(listed),
      open: () => open(listed),
    }),
    comparator: byText(getName),
  });
}
