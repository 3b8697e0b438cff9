import { resolve } from 'node:path';
import type { IconSource } from '@velkor-desktop/core-api/icon-source';
import { getBase64Image } from '../icons/getBase64Image.ts';

/** Puts the picture itself in the place of its path, which starts in the folder. Of a pair, what can't be read stays. */
export function embedImage(image: IconSource | undefined, folder: string): IconSource | undefined {
  if (image === undefined) return undefined;
  if (typeof image === 'string') return getBase64Image(resolve(folder, image));
  const embed = (path: string): string => getBase64Image(resolve(folder, path)) ?? path;
  return { light: embed(image.light), dark: embed(image.dark) };
}
