import type { ImageInfoUI } from './ImageInfoUI.ts';

/** Tells a name of an image from all others, also those of other engines. */
export function getImageKey({ engineId, id, base64RepoTag }: ImageInfoUI): string {
  return `${engineId}:${id}:${base64RepoTag}`;
}
