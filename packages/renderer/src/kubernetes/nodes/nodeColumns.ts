import { Column, SimpleColumn } from '@velkor-desktop/ui';
import { byText } from '../../text/byText.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import type { NodeUI } from './getNodeUI.ts';
import NodeRoleCell from './NodeRoleCell.svelte';

const textColumn = (
  title: string,
  field: 'version' | 'osImage' | 'kernelVersion',
  minTableWidth: number,
  width = 'minmax(5rem, 1fr)',
): Column<NodeUI, string> =>
  new Column<NodeUI, string>(title, {
    width,
    minTableWidth,
    renderer: SimpleColumn,
    renderMapping: node => node[field],
    comparator: byText(node => node[field]),
  });

export const nodeColumns = kubernetesColumns<NodeUI>(
  [
    new Column<NodeUI>('Roles', {
      width: 'minmax(8rem, 1fr)',
      overflow: true,
      minTableWidth: 440,
      renderer: NodeRoleCell,
      comparator: byText(({ role }) => role),
    }),
    textColumn('Version', 'version', 440),
    textColumn('OS', 'osImage', 760, 'minmax(8rem, 1.5fr)'),
    textColumn('Kernel', 'kernelVersion', 880),
  ],
  { actions: false },
);
