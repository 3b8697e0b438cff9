/*
 * Defines the columns of the images table, whose rows are the single names of images. Name and
 * Actions have cells of their own, Size and Arch show a text of the row through SimpleColumn, and
 * shared helpers make the others. Arch also depends on the list of all images, not just on its
 * row.
 */
import { type AnyColumn, Column, SimpleColumn } from '@velkor-desktop/ui';
import { fromStore } from 'svelte/store';
import { ageColumn } from '../../engines/ageColumn.ts';
import { ACTIONS_WIDTH } from '../../engines/columnWidths.ts';
import { environmentColumn } from '../../engines/environmentColumn.ts';
import { statusColumn } from '../../engines/statusColumn.ts';
import { byText } from '../../text/byText.ts';
import type { ImageInfoUI } from '../ImageInfoUI.ts';
import { imagesInfos } from '../imagesInfos.ts';
import ImageActionsCell from './ImageActionsCell.svelte';
import ImageNameCell from './ImageNameCell.svelte';

/**
 * Gives the store's value as `current`, which is reactive where an effect or a template reads it,
 * so the getter below follows the list.
 */
const images = fromStore(imagesInfos);

export const imageColumns: readonly AnyColumn<ImageInfoUI>[] = [
  statusColumn<ImageInfoUI>(({ icon, status }) => ({ icon, status })),
  new Column<ImageInfoUI>('Name', {
    width: 'minmax(5rem, 4fr)',
    renderer: ImageNameCell,
    comparator: byText(({ shownName }) => shownName),
  }),
  environmentColumn<ImageInfoUI>(),
  ageColumn<ImageInfoUI>(({ createdAt }) => new Date(createdAt * 1000)),
  new Column<ImageInfoUI, string>('Size', {
    width: 'minmax(5rem, 1fr)',
    givesWay: 3,
    align: 'right',
    renderer: SimpleColumn,
    renderMapping: ({ humanSize }) => humanSize,
    // Compares the numbers, since as texts "9 MB" would come after "10 GB".
    comparator: (first, second) => first.size - second.size,
    initialOrder: 'descending',
  }),
  new Column<ImageInfoUI, string>('Arch', {
    width: 'minmax(4.5rem, 1fr)',
    /** Docker engines don't tell it. */
    get givesWay() {
      // A single image with an Arch is enough for 5; with none, as in an empty list, it is
      // Infinity.
      return images.current.some(({ Arch }) => Arch) ? 5 : Infinity;
    },
    align: 'right',
    renderer: SimpleColumn,
    renderMapping: ({ arch }) => arch,
    comparator: byText(({ arch }) => arch),
  }),
  new Column<ImageInfoUI>('Actions', {
    width: ACTIONS_WIDTH,
    align: 'right',
    renderer: ImageActionsCell,
    overflow: true,
  }),
];
