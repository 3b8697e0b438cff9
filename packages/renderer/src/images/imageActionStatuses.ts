import { type Readable, writable } from 'svelte/store';
import { getImageKey } from './getImageKey.ts';
import type { ImageInfoUI } from './ImageInfoUI.ts';
import { imagesStore } from './imagesInfos.ts';

const statuses = writable<ReadonlyMap<string, string>>(new Map());

/** What is being done to single names of images, by their keys. */
export const imageActionStatuses: Readable<ReadonlyMap<string, string>> = statuses;

/**
 * Does something to images. Meanwhile their records show the status, and after a success until the engines have been asked
 * how the images are now. Answers with the failure, if there was one.
 */
export async function runOnImages(
  images: readonly ImageInfoUI[],
  status: string,
  operation: () => Promise<unknown>,
): Promise<Error | undefined> {
  const keys = images.map(getImageKey);
  statuses.update(all => new Map([...all, ...keys.map(key => [key, status] as const)]));
  const end = (): void => statuses.update(all => new Map([...all].filter(([key]) => !keys.includes(key))));
  const reload = (): Promise<void> =>
    imagesStore.reload().catch((error: unknown) => console.error('Failed to list the images again', error));
  try {
    await operation();
    void reload().then(end);
    return undefined;
  } catch (reason: unknown) {
    end();
    void reload();
    return reason instanceof Error ? reason : new Error(String(reason));
  }
}

/** The record with what is being done to it and to the images in it. */
export function showAction(image: ImageInfoUI, all: ReadonlyMap<string, string>): ImageInfoUI {
  if (all.size === 0) return image;
  const children = image.children.map(child => showAction(child, all));
  const status = all.get(getImageKey(image));
  if (!status) return { ...image, children };
  // Nobody wants to update the same images twice.
  return { ...image, children, status, selected: status === 'UPDATING' ? false : undefined };
}
