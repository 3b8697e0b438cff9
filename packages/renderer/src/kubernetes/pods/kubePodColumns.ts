/*
 * Builds the columns of the pod list: one for containers, and the settings by which
 * kubernetesColumns adapts the name, status and actions.
 */
import { Column } from '@velkor-desktop/ui';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import KubePodActions from './KubePodActions.svelte';
import KubePodContainersCell from './KubePodContainersCell.svelte';
import type { PodUI } from './KubePodUtils.ts';

export const kubePodColumns = kubernetesColumns<PodUI>(
  [
    new Column<PodUI>('Containers', {
      width: 'minmax(6.5rem, 1fr)',
      overflow: true,
      givesWay: 2,
      initialOrder: 'descending',
      renderer: KubePodContainersCell,
      // Helpers don't count: a pod with one container and two finished init containers sorts as 1.
      comparator: (first, second) => first.containers.length - second.containers.length,
    }),
  ],
  {
    nameWidth: 'minmax(3rem, 2fr)',
    statusOrder: 'descending',
    actions: KubePodActions,
    // Names of pods differ at their end, so they get what the actions don't need.
    actionsWidth: 'minmax(4.25rem, 1fr)',
  },
);
