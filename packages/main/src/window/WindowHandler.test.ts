/*
 * Checks where a saved window comes back on a laptop with one more display, which lies above it
 * unless a row says otherwise. Each row saves bounds in a test registry, restores them and reads
 * the result from a fake window.
 */
import { DisplayList } from '@velkor-desktop/shell/DisplayList';
import { FakeWindow } from '@velkor-desktop/shell/testing/FakeWindow';
import { expect, test } from 'vitest';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { WindowHandler } from './WindowHandler.ts';

/** With a panel at the top and one on the left. */
const laptop = {
  bounds: { x: 0, y: 0, width: 1366, height: 768 },
  workArea: { x: 66, y: 30, width: 1300, height: 738 },
};
/**
 * Meets the laptop's upper edge at y 0, but is wider, reaching to x 1920.
 */
const above = { x: 0, y: -1080, width: 1920, height: 1080 };
/**
 * Starts at the laptop's right edge and ends at the same height, -312 + 1080 = 768, so only its
 * top reaches further up.
 */
const beside = { x: 1366, y: -312, width: 1920, height: 1080 };

// Numbers are x, y, width and height. Past the edges, 900 by 650 moves to x 66 + 1300 - 900 = 466
// and y 30 + 738 - 650 = 118. From a lost display it is centred: x 66 + (1300 - 900) / 2 = 266, y
// 30 + (738 - 650) / 2 = 74. Under Wayland the box around both displays ends at y 768, so a height
// of 1060 starts at -292.
test.each<
  [place: string, saved: number[], expected: number[], env?: NodeJS.ProcessEnv, other?: typeof above]
>([
  ['inside', [100, 40, 900, 650], [100, 40, 900, 650]],
  ['on another display', [800, -900, 900, 650], [800, -900, 900, 650]],
  ['over two displays', [100, -500, 1200, 1200], [100, -500, 1200, 1200]],
  ['over the right and the lower edge', [1000, 500, 900, 650], [466, 118, 900, 650]],
  ['larger than the screen', [66, 30, 1920, 1000], [66, 30, 1300, 738]],
  ['on a display that is gone', [-2000, 100, 900, 650], [266, 74, 900, 650]],
  ['on a display that is gone, and larger than the one left', [-2000, 100, 1920, 1000], [66, 30, 1300, 700]],
  ['on a display that is gone, and taller than the nearest', [-1500, 600, 1300, 900], [66, 30, 1300, 700]],
  ['too tall, and partly on a taller display', [600, 100, 800, 1000], [600, 30, 800, 738], {}, beside],
  ['where Wayland didn’t tell', [0, 0, 1900, 1060], [0, -292, 1900, 1060], { WAYLAND_DISPLAY: 'wayland-0' }],
])('a window that was %s comes back wholly in reach', async (_, saved, expected, env = {}, other = above) => {
  const displays = new DisplayList([laptop, { bounds: other, workArea: other }]);
  const registry = await createTestConfigurationRegistry();
  const window = new FakeWindow({});
  const handler = new WindowHandler(registry, window, displays, createTestHost({ env }));
  // Declares `window.restorePosition` with its default of true; restore() does nothing unless that
  // setting reads true.
  handler.init();
  await registry.updateConfigurationValue('window.bounds', rectangle(saved));
  // The default is wider than the laptop's work area but less tall, so a row that falls back to it
  // ends at 1300 by 700, not at 738.
  handler.restore(rectangle([0, 0, 1400, 700]));
  expect(window.getNormalBounds()).toEqual(rectangle(expected));
});

function rectangle([x = 0, y = 0, width = 0, height = 0]: number[]) {
  return { x, y, width, height };
}
