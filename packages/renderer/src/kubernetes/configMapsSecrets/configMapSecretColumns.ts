/*
 * Defines the type and key columns for config maps and secrets and passes them through
 * `kubernetesColumns`.
 */
import { Column, SimpleColumn } from '@velkor-desktop/ui';
import { byText } from '../../text/byText.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import ConfigMapSecretTypeCell from './ConfigMapSecretTypeCell.svelte';
import type { ConfigMapSecretUI } from './ConfigMapSecretUtils.ts';

export const configMapSecretColumns = kubernetesColumns<ConfigMapSecretUI>([
  new Column<ConfigMapSecretUI, string>('Type', {
    width: 'minmax(9rem, 2fr)',
    givesWay: 2,
    overflow: true,
    renderer: ConfigMapSecretTypeCell,
    renderMapping: ({ type }) => type,
    comparator: byText(({ type }) => type),
  }),
  new Column<ConfigMapSecretUI, string>('Keys', {
    givesWay: 3,
    renderer: SimpleColumn,
    renderMapping: ({ keys }) => `${keys.length}`,
    // By number, not by the text shown: 9 keys come before 10, while as text "10" would stand
    // before "9".
    comparator: (first, second) => first.keys.length - second.keys.length,
  }),
]);
