/*
 * Defines the task table's columns, with their widths, renderers and sort orders. Progress sorts
 * by name too, and Actions has no order.
 */
import type { TaskInfo } from '@velkor-desktop/core-api/task-info';
import { type AnyColumn, Column, DurationColumn, SimpleColumn } from '@velkor-desktop/ui';
import { byText } from '../text/byText.ts';
import TaskActionsCell from './TaskActionsCell.svelte';
import TaskProgressCell from './TaskProgressCell.svelte';

const byName = byText<TaskInfo>(({ name }) => name);

export const taskColumns: readonly AnyColumn<TaskInfo>[] = [
  new Column<TaskInfo, string>('Name', {
    width: '3fr',
    renderer: SimpleColumn,
    renderMapping: ({ name }) => name,
    comparator: byName,
  }),
  new Column<TaskInfo>('Progress', { width: '3fr', renderer: TaskProgressCell, comparator: byName }),
  new Column<TaskInfo, Date>('Age', {
    width: 'minmax(96px, 1fr)',
    givesWay: 2,
    renderer: DurationColumn,
    renderMapping: ({ started }) => new Date(started),
    // Compares ages, not start times: 1000 against 3000 gives 2000, so the later start, the
    // younger task, comes first.
    comparator: (first, second) => second.started - first.started,
  }),
  new Column<TaskInfo>('Actions', {
    width: 'clamp(80px, 19%, 150px)',
    align: 'right',
    renderer: TaskActionsCell,
    overflow: true,
  }),
];
