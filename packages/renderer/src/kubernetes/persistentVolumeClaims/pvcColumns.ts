/*
 * Builds the columns for persistent volume claims: modes and sizes bring comparators of their own,
 * while the storage class is a plain text column.
 */
import { Column, SimpleColumn } from '@velkor-desktop/ui';
import { byText } from '../../text/byText.ts';
import { textColumn } from '../../text/textColumn.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import { parseQuantity } from '../parseQuantity.ts';
import PvcAccessModesCell from './PvcAccessModesCell.svelte';
import type { PvcUI } from './PvcUtils.ts';

export const pvcColumns = kubernetesColumns<PvcUI>([
  new Column<PvcUI>('Mode', {
    width: 'minmax(8.25rem, 1.5fr)',
    overflow: true,
    givesWay: 3,
    renderer: PvcAccessModesCell,
    comparator: byText(({ accessModes }) => accessModes.join()),
  }),
  textColumn<PvcUI>('Storage', ({ storageClass }) => storageClass, {
    width: 'minmax(5.25rem, 1fr)',
    givesWay: 5,
  }),
  new Column<PvcUI, string>('Size', {
    width: 'minmax(3.5rem, 1fr)',
    givesWay: 2,
    renderer: SimpleColumn,
    renderMapping: ({ size }) => size,
    // Sizes sort by amount and not as text: "900Mi" is 943,718,400 and so less than "1Gi" with
    // 1,073,741,824. A claim without a size counts as zero.
    comparator: (first, second) => parseQuantity(first.size) - parseQuantity(second.size),
  }),
]);
