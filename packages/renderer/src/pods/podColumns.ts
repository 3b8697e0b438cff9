/*
 * Defines the columns of the pods list, in the order shown: status, name, environment, containers,
 * age and actions. Shared builders make the first three, and a click on a name leads to the
 * details page of that pod, found by name and engine. The comparators work on the record itself
 * and not on what a cell displays.
 */
import { NavigationPage } from '@velkor-desktop/core-api/navigation-page';
import { type AnyColumn, Column, DurationColumn } from '@velkor-desktop/ui';
import { ACTIONS_WIDTH } from '../engines/columnWidths.ts';
import { environmentColumn } from '../engines/environmentColumn.ts';
import { nameColumn } from '../engines/nameColumn.ts';
import { statusColumn } from '../engines/statusColumn.ts';
import PodIcon from '../icons/PodIcon.svelte';
import { handleNavigation } from '../navigation/handleNavigation.ts';
import PodContainersCell from './PodContainersCell.svelte';
import type { PodInfoUI } from './PodInfoUI.ts';
import PodListActionsCell from './PodListActionsCell.svelte';
import { PodUtils } from './PodUtils.ts';

const podUtils = new PodUtils();
/**
 * A pod without a creation time counts as 0, the start of 1970, so it sorts as the oldest and the
 * subtraction still gets a number.
 */
const getCreation = (pod: PodInfoUI): number => podUtils.getUpDate(pod)?.getTime() ?? 0;

export const podColumns: readonly AnyColumn<PodInfoUI>[] = [
  statusColumn<PodInfoUI>(({ status }) => ({ icon: PodIcon, status })),
  nameColumn<PodInfoUI>(
    ({ name }) => name,
    ({ name, engineId }) =>
      handleNavigation({ page: NavigationPage.VELKOR_POD, parameters: { name, engineId } }),
    { getDetail: ({ shortId }) => shortId },
  ),
  environmentColumn<PodInfoUI>(),
  new Column<PodInfoUI>('Containers', {
    width: 'minmax(6.5rem, 1fr)',
    givesWay: 3,
    renderer: PodContainersCell,
    // Negative when the first pod has fewer containers: 2 against 5 gives -3. The descending start
    // puts the largest pods on top.
    comparator: (first, second) => first.containers.length - second.containers.length,
    initialOrder: 'descending',
    overflow: true,
  }),
  new Column<PodInfoUI, Date | undefined>('Age', {
    width: 'minmax(5.5rem, 1fr)',
    givesWay: 4,
    renderer: DurationColumn,
    renderMapping: pod => podUtils.getUpDate(pod),
    comparator: (first, second) => getCreation(first) - getCreation(second),
  }),
  new Column<PodInfoUI>('Actions', {
    width: ACTIONS_WIDTH,
    align: 'right',
    renderer: PodListActionsCell,
    overflow: true,
  }),
];
