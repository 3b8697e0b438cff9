/*
 * Defines the columns of the volumes list and how each reads its value from a `VolumeInfoUI`.
 * Shared makers supply status, name, environment and age, while size and actions are built here. A
 * click on a name opens the volume's page by name and engine together, since two engines may each
 * have a volume of that name.
 */
import { NavigationPage } from '@velkor-desktop/core-api/navigation-page';
import { type AnyColumn, Column, SimpleColumn } from '@velkor-desktop/ui';
import { ageColumn } from '../engines/ageColumn.ts';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { nameColumn } from '../engines/nameColumn.ts';
import { statusColumn } from '../engines/statusColumn.ts';
import VolumeIcon from '../icons/VolumeIcon.svelte';
import { handleNavigation } from '../navigation/handleNavigation.ts';
import VolumeActionsCell from './VolumeActionsCell.svelte';
import type { VolumeInfoUI } from './VolumeInfoUI.ts';

export const volumeColumns: readonly AnyColumn<VolumeInfoUI>[] = [
  statusColumn<VolumeInfoUI>(({ status }) => ({ icon: VolumeIcon, status })),
  nameColumn<VolumeInfoUI>(
    ({ shortName }) => shortName,
    ({ name, engineId }) => handleNavigation({ page: NavigationPage.VOLUME, parameters: { name, engineId } }),
    { width: 'minmax(3rem, 3fr)' },
  ),
  environmentColumn<VolumeInfoUI>(),
  ageColumn<VolumeInfoUI>(({ created }) => (created ? new Date(created) : undefined)),
  new Column<VolumeInfoUI, string>('Size', {
    width: 'minmax(5rem, 1fr)',
    givesWay: 3,
    align: 'right',
    renderer: SimpleColumn,
    renderMapping: ({ humanSize }) => humanSize,
    // Compares bytes, because as texts `10 MB` would come before `2 MB`. An unknown size is -1 and
    // so ranks below an empty volume.
    comparator: (first, second) => first.size - second.size,
    initialOrder: 'descending',
  }),
  new Column<VolumeInfoUI>('Actions', {
    width: 'minmax(3.5rem, 1fr)',
    align: 'right',
    renderer: VolumeActionsCell,
    overflow: true,
  }),
];
