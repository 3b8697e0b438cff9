import { existsSync, readFileSync } from 'node:fs';

/** An image file as a data address; absent when there is no such file. */
export function getBase64Image(path: string): string | undefined {
  if (!existsSync(path)) return undefined;
  const type = path.toLowerCase().endsWith('.svg') ? 'svg+xml' : 'png';
  try {
    return `data:image/${type};base64,${readFileSync(path, 'base64')}`;
  } catch (error: unknown) {
    console.error(`Error while creating base64 image content for ${path}`, error);
    return undefined;
  }
}
