import { Column, SimpleColumn } from '@velkor-desktop/ui';
import { byText } from '../../text/byText.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import type { ServiceUI } from './getServiceUI.ts';
import KubeServiceTypeCell from './KubeServiceTypeCell.svelte';

export const serviceColumns = kubernetesColumns<ServiceUI>([
  new Column<ServiceUI>('Type', {
    width: 'minmax(8.75rem, 1fr)',
    overflow: true,
    minTableWidth: 440,
    renderer: KubeServiceTypeCell,
    comparator: byText(({ type }) => type),
  }),
  new Column<ServiceUI, string>('Cluster IP', {
    minTableWidth: 760,
    renderer: SimpleColumn,
    renderMapping: ({ clusterIP }) => clusterIP,
    comparator: byText(({ clusterIP }) => clusterIP),
  }),
  new Column<ServiceUI, string>('Ports', {
    width: 'minmax(4.5rem, 2fr)',
    minTableWidth: 540,
    renderer: SimpleColumn,
    renderMapping: ({ ports }) => ports,
    comparator: byText(({ ports }) => ports),
  }),
]);
