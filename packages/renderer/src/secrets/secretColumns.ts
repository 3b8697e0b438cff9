import { type AnyColumn, Column } from '@velkor-desktop/ui';
import { ageColumn } from '../engines/ageColumn.ts';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { byText } from '../text/byText.ts';
import SecretActions from './SecretActions.svelte';
import SecretNameCell from './SecretNameCell.svelte';
import type { SecretInfoUI } from './secretsInfo.ts';

export const secretColumns: readonly AnyColumn<SecretInfoUI>[] = [
  new Column<SecretInfoUI>('Name', {
    width: 'minmax(3rem, 2fr)',
    renderer: SecretNameCell,
    comparator: byText(({ Name }) => Name),
    initialOrder: 'descending',
  }),
  ageColumn<SecretInfoUI>(({ CreatedAt }) => (CreatedAt ? new Date(CreatedAt) : undefined), {
    title: 'Created At',
    width: 'minmax(7rem, 1fr)',
  }),
  environmentColumn<SecretInfoUI>(),
  new Column<SecretInfoUI>('Actions', { align: 'right', renderer: SecretActions, overflow: true }),
];
