/*
 * Builds the columns of a Kubernetes list around those that a kind brings along: status and name
 * come first, then the kind's own, then the age and, unless switched off, the actions. The shared
 * columns read only what every row has, so a kind describes just its own fields.
 */
import { type AnyColumn, Column } from '@velkor-desktop/ui';
import type { Component } from 'svelte';
import { ageColumn } from '../../engines/ageColumn.ts';
import { nameColumn } from '../../engines/nameColumn.ts';
import { statusColumn } from '../../engines/statusColumn.ts';
import { iconOfKind } from '../iconOfKind.ts';
import KubernetesDeleteAction from '../KubernetesDeleteAction.svelte';
import type { KubernetesRow } from '../KubernetesRow.ts';
import { openKubernetesPage } from '../openKubernetesPage.ts';

interface Options<Row> {
  nameWidth?: string;
  /**
   * The direction in which the status column sorts, ascending unless a list asks otherwise.
   */
  statusOrder?: 'ascending' | 'descending';
  /** What can be done with a row; by default it can be deleted. */
  actions?: Component<{ object: Row }> | false;
  /**
   * Has no effect where actions is false, as there is no such column then.
   */
  actionsWidth?: string;
}

/** The columns of a list: those that every kind has around the kind's own ones. */
export function kubernetesColumns<Row extends KubernetesRow>(
  columns: readonly AnyColumn<Row>[],
  {
    nameWidth = 'minmax(3rem, 2.5fr)',
    statusOrder = 'ascending',
    actions = KubernetesDeleteAction,
    actionsWidth = 'minmax(2.75rem, 1fr)',
  }: Options<Row> = {},
): readonly AnyColumn<Row>[] {
  return [
    statusColumn<Row>(({ kind, status }) => ({ icon: iconOfKind(kind), status }), {
      width: 'clamp(3.65rem, 9%, 70px)',
      givesWay: 1,
      order: statusOrder,
    }),
    nameColumn<Row>(({ name }) => name, openKubernetesPage, {
      // The namespace is shown with the name, as objects in different namespaces can share one.
      getDetail: ({ namespace }) => namespace,
      width: nameWidth,
    }),
    ...columns,
    ageColumn<Row>(({ created }) => created, { width: 'minmax(3.75rem, 1fr)' }),
    ...(actions
      ? [
          new Column<Row>('Actions', {
            width: actionsWidth,
            align: 'right',
            renderer: actions,
            overflow: true,
          }),
        ]
      : []),
  ];
}
