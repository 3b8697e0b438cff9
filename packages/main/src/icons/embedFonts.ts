import { readFile } from 'node:fs/promises';
import type { FontSource, IconInfo } from '@velkor-desktop/core-api/icon';

/** Gives the icons' fonts as data: the page can't load files. A font that can't be read stays as it is. */
export async function embedFonts(icons: IconInfo[]): Promise<IconInfo[]> {
  const sources = new Map<string, Promise<FontSource>>();
  const embed = (source: FontSource) => {
    const embedded = sources.get(source.location) ?? embedFont(source);
    sources.set(source.location, embedded);
    return embedded;
  };
  return Promise.all(
    icons.map(async ({ id, definition }) => {
      const src = await Promise.all(definition.font.src.map(embed));
      return { id, definition: { ...definition, font: { ...definition.font, src } } };
    }),
  );
}

async function embedFont(source: FontSource): Promise<FontSource> {
  try {
    const content = await readFile(source.location, 'base64');
    return { ...source, browserURL: `url('data:font/${source.format};base64,${content}')` };
  } catch (error: unknown) {
    console.error(`The icon font ${source.location} can't be read`, error);
    return source;
  }
}
