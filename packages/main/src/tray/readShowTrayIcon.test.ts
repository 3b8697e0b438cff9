/*
 * Writes a settings file into a temporary folder, or leaves it out, and checks that nothing but
 * the boolean `false` hides the icon.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { readShowTrayIcon } from './readShowTrayIcon.ts';

// The fourth case has text in place of a boolean, the last one JSON that breaks off.
test.each([
  { settings: undefined, isShown: true },
  { settings: '{}', isShown: true },
  { settings: '{"preferences.ShowTrayIcon": false}', isShown: false },
  { settings: '{"preferences.ShowTrayIcon": "false"}', isShown: true },
  { settings: '{"preferences.Show', isShown: true },
])('with the settings $settings the icon is shown: $isShown', async ({ settings, isShown }) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const folder = await createTemporaryFolder();
  if (settings !== undefined) await writeFile(join(folder, 'settings.json'), settings);
  expect(await readShowTrayIcon(folder)).toBe(isShown);
});
