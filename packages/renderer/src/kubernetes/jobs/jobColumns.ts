/*
 * Adds the condition and completion columns of jobs to those that kubernetesColumns gives its
 * lists.
 */
import { Column, SimpleColumn } from '@velkor-desktop/ui';
import { byText } from '../../text/byText.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import JobConditionCell from './JobConditionCell.svelte';
import type { JobUI } from './JobUtils.ts';

export const jobColumns = kubernetesColumns<JobUI>([
  new Column<JobUI>('Conditions', {
    width: 'minmax(6.5rem, 1fr)',
    overflow: true,
    givesWay: 2,
    renderer: JobConditionCell,
    comparator: byText(({ condition }) => condition),
  }),
  new Column<JobUI, string>('Completions', {
    width: 'minmax(6.75rem, 1fr)',
    givesWay: 3,
    renderer: SimpleColumn,
    renderMapping: ({ succeeded, completions }) => `${succeeded} / ${completions}`,
    // Only the succeeded pods count for the order, not the share that is shown: '2 / 2' comes
    // before '3 / 10'.
    comparator: (first, second) => first.succeeded - second.succeeded,
  }),
]);
