import { type AnyColumn, Column } from '@velkor-desktop/ui';
import type { ComponentProps } from 'svelte';
import { byText } from '../text/byText.ts';
import { STATUS_WIDTH } from './columnWidths.ts';
import StatusCell from './StatusCell.svelte';

type Status = ComponentProps<typeof StatusCell>['object'];

interface StatusColumnOptions {
  width?: string;
  givesWay?: number;
  order?: 'ascending' | 'descending';
}

/** Shows an icon for each of the listed objects. By default, those that run or are used come first. */
export function statusColumn<Listed>(
  getStatus: (listed: Listed) => Status,
  { width = STATUS_WIDTH, givesWay, order = 'descending' }: StatusColumnOptions = {},
): AnyColumn<Listed> {
  return new Column<Listed, Status>('Status', {
    width,
    givesWay,
    align: 'center',
    renderer: StatusCell,
    renderMapping: getStatus,
    comparator: byText(listed => getStatus(listed).status, order),
  });
}
