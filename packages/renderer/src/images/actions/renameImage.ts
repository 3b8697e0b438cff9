import { get } from 'svelte/store';
import { findImageByName } from '../existing/findImageByName.ts';
import { getImageReference } from '../getImageReference.ts';
import { type ImageInfoUI, NO_NAME } from '../ImageInfoUI.ts';
import { imagesInfos, imagesStore } from '../imagesInfos.ts';

/** Gives an image another name in place of this one, or its first. The list has it afterwards. */
export async function renameImage(image: ImageInfoUI, name: string, tag: string): Promise<void> {
  await exchangeName(image, name, tag);
  await imagesStore.reload();
}

async function exchangeName(image: ImageInfoUI, name: string, tag: string): Promise<void> {
  const { engineId, id } = image;
  const others = get(imagesInfos).filter(other => other.engineId === engineId && other.Id !== id);
  if (findImageByName(others, [`${name}:${tag}`])) {
    throw new Error(`The name "${name}:${tag}" already exists. Please choose a different name.`);
  }
  if (image.name === NO_NAME) return window.tagImage(engineId, id, name, tag);

  const listNames = async (): Promise<string[]> =>
    (await window.getImageInspect(engineId, id)).RepoTags ?? [];
  const before = await listNames();
  const reference = getImageReference(image);
  await window.tagImage(engineId, reference, name, tag);
  // Another spelling of the same name adds none: with the old one the image itself would go.
  const isNew = (await listNames()).some(repoTag => !before.includes(repoTag));
  if (isNew) await window.deleteImage(engineId, reference, id);
}
