/*
 * Defines the conditions and pod count columns for deployments and hands them to
 * kubernetesColumns, which makes the full list.
 */
import { Column, SimpleColumn } from '@velkor-desktop/ui';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import DeploymentConditionCell from './DeploymentConditionCell.svelte';
import type { DeploymentUI } from './DeploymentUtils.ts';

export const deploymentColumns = kubernetesColumns<DeploymentUI>([
  new Column<DeploymentUI>('Conditions', {
    width: 'minmax(8rem, 2fr)',
    overflow: true,
    givesWay: 3,
    renderer: DeploymentConditionCell,
  }),
  new Column<DeploymentUI, string>('Pods', {
    width: 'minmax(3.5rem, 1fr)',
    givesWay: 2,
    renderer: SimpleColumn,
    // Ready pods come before wanted ones: 2 of 3 reads "2 / 3".
    renderMapping: ({ ready, replicas }) => `${ready} / ${replicas}`,
  }),
]);
