import { resolve } from 'node:path';
import type { IconSource } from '@velkor-desktop/core-api/icon-source';
import { getBase64Image } from '../icons/getBase64Image.ts';

/** Puts the picture itself in the place of its path, which starts in the folder. Of a pair, what can't be read stays. */
export function embedImage(image: IconSource | undefined, folder: string): IconSource | undefined {
  if (image === undefined) return undefined;
  const embed = (name: string): string | undefined => {
    const path = resolve(folder, name);
    const embedded = getBase64Image(path);
    if (!embedded) console.warn(`There is no image ${path}`);
    return embedded;
  };
  if (typeof image === 'string') return embed(image);
  return { light: embed(image.light) ?? image.light, dark: embed(image.dark) ?? image.dark };
}
