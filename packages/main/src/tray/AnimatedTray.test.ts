/*
 * Takes a tray through its statuses under fake timers and compares the image paths recorded by the
 * shell with the expected sequence, for several pairs of platform and colour, then checks that
 * those files exist in the assets folder.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { AnimatedTray } from './AnimatedTray.ts';

const root = join(import.meta.dirname, '../../../..');

test.each<{ platform: NodeJS.Platform; color: string; variant: string }>([
  { platform: 'linux', color: 'default', variant: '' },
  { platform: 'linux', color: 'light', variant: 'Template' },
  { platform: 'linux', color: 'dark', variant: 'Dark' },
  { platform: 'darwin', color: 'default', variant: 'Template' },
])('on $platform in $color every state has its own image', ({ platform, color, variant }) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const shell = new RecordingShell();
  vi.spyOn(shell.app, 'getAppPath').mockReturnValue(root);
  const tray = AnimatedTray.create(shell, createTestHost({ platform }));
  tray?.setColor(color);
  // Creating the tray and setting its colour may already set images; counting them here keeps them
  // out of the comparison.
  const before = shell.callsOf('tray.setImage').length;
  tray?.setStatus('ready');
  tray?.setStatus('error');
  tray?.setStatus('updating');
  vi.advanceTimersByTime(5000);
  tray?.setStatus('initialized');
  tray?.dispose();
  // A timer still running after dispose would add images here and make the list too long.
  vi.advanceTimersByTime(5000);
  const shown = shell
    .callsOf('tray.setImage')
    .slice(before)
    .map(([image]) => String(image));
  // Updating shows five steps within its five seconds, wrapping from step3 to step0.
  const states = ['', '-error', '-step0', '-step1', '-step2', '-step3', '-step0', '-empty'];
  const folder = join(root, 'packages/main/src/assets');
  expect(shown).toEqual(states.map(state => join(folder, `tray-icon${state}${variant}.png`)));
  expect(shown.filter(file => !existsSync(file))).toEqual([]);
});
