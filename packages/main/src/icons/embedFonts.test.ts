/*
 * Embeds one font that exists and one that doesn't, using a real temporary folder. The missing one
 * comes first, to show that its failure neither stops the other nor changes the order.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { embedFonts } from './embedFonts.ts';

test('fonts reach the page as data; one that is missing keeps no other away', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'velkor-fonts-'));
  writeFileSync(join(folder, 'icons.woff2'), 'font');
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const icon = (name: string) => ({
    id: name,
    definition: {
      fontCharacter: '\\EA01',
      font: {
        fontId: name,
        src: [
          { location: join(folder, name), browserURL: `url('file://${name}')`, format: 'woff2' as const },
        ],
      },
    },
  });
  const icons = await embedFonts([icon('gone.woff2'), icon('icons.woff2')]);
  // `Zm9udA==` is the word `font` in base64. The missing font keeps the address it came with.
  expect(icons.map(({ definition }) => definition.font.src[0]?.browserURL)).toEqual([
    "url('file://gone.woff2')",
    "url('data:font/woff2;base64,Zm9udA==')",
  ]);
  // The failed read is reported rather than thrown.
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
  rmSync(folder, { recursive: true });
});
