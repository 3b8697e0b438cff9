import { NavigationPage } from '@velkor-desktop/core-api/navigation-page';
import { type AnyColumn, Column } from '@velkor-desktop/ui';
import { ageColumn } from '../engines/ageColumn.ts';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { nameColumn } from '../engines/nameColumn.ts';
import { handleNavigation } from '../navigation/handleNavigation.ts';
import SecretActions from './SecretActions.svelte';
import type { SecretInfoUI } from './secretsInfo.ts';

export const secretColumns: readonly AnyColumn<SecretInfoUI>[] = [
  nameColumn<SecretInfoUI>(
    ({ Name }) => Name || '<none>',
    ({ Id: id, engineId }) => handleNavigation({ page: NavigationPage.SECRET, parameters: { id, engineId } }),
    { initialOrder: 'descending' },
  ),
  ageColumn<SecretInfoUI>(({ CreatedAt }) => (CreatedAt ? new Date(CreatedAt) : undefined), {
    title: 'Created At',
    width: 'minmax(7rem, 1fr)',
  }),
  environmentColumn<SecretInfoUI>(),
  new Column<SecretInfoUI>('Actions', { align: 'right', renderer: SecretActions, overflow: true }),
];
