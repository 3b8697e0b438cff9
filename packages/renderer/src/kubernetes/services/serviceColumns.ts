/*
 * Builds the columns for a table of Kubernetes services by handing type, cluster IP and ports to
 * `kubernetesColumns`. The type is drawn by a cell component of its own, so it also brings a
 * comparator that sorts by its text.
 */
import { Column } from '@velkor-desktop/ui';
import { byText } from '../../text/byText.ts';
import { textColumn } from '../../text/textColumn.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import KubeServiceTypeCell from './KubeServiceTypeCell.svelte';
import type { ServiceUI } from './KubeServiceUtils.ts';

export const serviceColumns = kubernetesColumns<ServiceUI>([
  new Column<ServiceUI>('Type', {
    width: 'minmax(7.4rem, 1fr)',
    overflow: true,
    givesWay: 2,
    renderer: KubeServiceTypeCell,
    comparator: byText(({ type }) => type),
  }),
  textColumn<ServiceUI>('Cluster IP', ({ clusterIP }) => clusterIP, {
    width: 'minmax(6rem, 1fr)',
    givesWay: 5,
  }),
  textColumn<ServiceUI>('Ports', ({ ports }) => ports, { width: 'minmax(6.35rem, 2fr)', givesWay: 3 }),
]);
