/*
 * Defines what the list of nodes shows between the shared name and age columns. It switches the
 * actions off, so a row has no delete button. The role is drawn by a component of its own, so its
 * column gets a comparator that sorts by the role's text.
 */
import { Column } from '@velkor-desktop/ui';
import { byText } from '../../text/byText.ts';
import { textColumn } from '../../text/textColumn.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import NodeRoleCell from './NodeRoleCell.svelte';
import type { NodeUI } from './NodeUtils.ts';

export const nodeColumns = kubernetesColumns<NodeUI>(
  [
    new Column<NodeUI>('Roles', {
      width: 'minmax(7.4rem, 1fr)',
      overflow: true,
      givesWay: 2,
      renderer: NodeRoleCell,
      comparator: byText(({ role }) => role),
    }),
    textColumn<NodeUI>('Version', ({ version }) => version, {
      width: 'minmax(5.25rem, 1fr)',
      givesWay: 3,
    }),
    textColumn<NodeUI>('OS', ({ osImage }) => osImage, { width: 'minmax(6rem, 1.5fr)', givesWay: 5 }),
    textColumn<NodeUI>('Kernel', ({ kernelVersion }) => kernelVersion, {
      width: 'minmax(4.75rem, 1fr)',
      givesWay: 6,
    }),
  ],
  { actions: false },
);
