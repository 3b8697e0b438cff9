/*
 * Writes small files to a temporary folder and reads them back as data addresses.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { getBase64Image } from './getBase64Image.ts';

test('gives the content with the type that the name tells', async () => {
  const folder = await createTemporaryFolder();
  // The upper-case ending shows that case doesn't matter. Both files hold the same text, so the
  // type can come from the name alone.
  for (const [name, type] of [
    ['icon.SVG', 'svg+xml'],
    ['icon.png', 'png'],
  ] as const) {
    writeFileSync(join(folder, name), '<svg/>');
    expect(getBase64Image(join(folder, name))).toBe(`data:image/${type};base64,PHN2Zy8+`);
  }
});

test('gives nothing for a file that is missing or unreadable, and reports the latter', async () => {
  const folder = await createTemporaryFolder();
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  expect(getBase64Image(join(folder, 'missing.png'))).toBeUndefined();
  expect(logged).not.toHaveBeenCalled();
  // A folder exists but can't be read as a file, so it passes the existence check and fails in the
  // read.
  expect(getBase64Image(folder)).toBeUndefined();
  expect(logged).toHaveBeenCalledOnce();
});
