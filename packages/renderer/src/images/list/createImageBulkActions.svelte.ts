/*
 * Builds the actions to delete, save and update the selected rows. Deleting and updating go
 * through one wrapper with a shared flag: while one of them runs, both are disabled and a further
 * call returns at once. Saving changes no image and stays outside of this.
 */
import { faArrowsRotate, faDownload } from '@fortawesome/free-solid-svg-icons';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { BulkAction } from '../../engines/BulkAction.ts';
import { bulkDeletion } from '../../engines/bulkDeletion.ts';
import { deleteImages } from '../deleteImage.ts';
import type { ImageInfoUI } from '../ImageInfoUI.ts';
import { saveImages } from '../saveImages.ts';
import { updateImages } from '../updateImages.ts';

/** What can be done with the selected images. Only one of the actions that change them runs at a time. */
export function createImageBulkActions(): BulkAction<ImageInfoUI>[] {
  let isRunning = $state(false);

  const alone = (run: (images: readonly ImageInfoUI[]) => unknown) => ({
    isEnabled: () => !isRunning,
    run: async (images: readonly ImageInfoUI[]): Promise<void> => {
      if (isRunning) return;
      isRunning = true;
      try {
        await run(images);
      } finally {
        isRunning = false;
      }
    },
  });

  const deletion = bulkDeletion('image', deleteImages);

  // The wrapper is spread after the deletion, so that its guarded run replaces the plain one.
  return [
    { ...deletion, label: 'Delete images', ...alone(deletion.run) },
    {
      icon: faDownload,
      label: 'Save images',
      title: ({ length }) => `Save ${length} selected items`,
      run: saveImages,
    },
    {
      icon: faArrowsRotate,
      label: 'Update images',
      title: selected => `Update ${countImages(selected)}`,
      ...alone(async images => {
        // updateImages answers with its failure instead of throwing it. Thrown here, it makes run
        // reject, and the flag is still reset.
        const failure = await updateImages(images);
        if (failure) throw new Error(`Failed to update images: ${messageOf(failure)}`);
      }),
      question: {
        text: selected => `update all tags of ${countImages(selected)}`,
        title: 'Update Images?',
        buttonLabel: 'Update',
      },
    },
  ];
}

/** Of an image with several names, all are updated at once. */
function countImages(rows: readonly ImageInfoUI[]): string {
  // The rows web:1 and web:2 of one image count as 1, the same id on two engines as 2.
  const { size } = new Set(rows.map(({ engineId, id }) => `${engineId}:${id}`));
  return `${size} image${size === 1 ? '' : 's'}`;
}
