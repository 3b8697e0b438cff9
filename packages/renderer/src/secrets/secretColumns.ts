import { type AnyColumn, Column, DurationColumn } from '@velkor-desktop/ui';
import { environmentColumn } from '../engines/environmentColumn.ts';
import type { SecretInfoUI } from '../stores/secretsInfo.ts';
import { byText } from '../text/byText.ts';
import SecretActions from './SecretActions.svelte';
import SecretNameCell from './SecretNameCell.svelte';

const getCreation = ({ CreatedAt }: SecretInfoUI): Date | undefined =>
  CreatedAt ? new Date(CreatedAt) : undefined;

export const secretColumns: readonly AnyColumn<SecretInfoUI>[] = [
  new Column<SecretInfoUI>('Name', {
    width: '2fr',
    renderer: SecretNameCell,
    comparator: byText(({ Name }) => Name),
    initialOrder: 'descending',
  }),
  new Column<SecretInfoUI, Date | undefined>('Created At', {
    width: 'minmax(7rem, 1fr)',
    minTableWidth: 560,
    renderer: DurationColumn,
    renderMapping: getCreation,
    comparator: (first, second) =>
      (getCreation(second)?.getTime() ?? 0) - (getCreation(first)?.getTime() ?? 0),
  }),
  environmentColumn<SecretInfoUI>(),
  new Column<SecretInfoUI>('Actions', { align: 'right', renderer: SecretActions, overflow: true }),
];
