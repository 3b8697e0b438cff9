import type { ImageInfoUI } from './ImageInfoUI.ts';

/** By what an engine knows a name of an image. */
export function getImageReference({ name, tag }: Pick<ImageInfoUI, 'name' | 'tag'>): string {
  return tag ? `${name}:${tag}` : name;
}
