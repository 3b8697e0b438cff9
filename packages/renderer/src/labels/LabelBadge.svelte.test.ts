/*
 * Renders a badge in a browser with one color for each theme, and compares the computed text and
 * background colors before and after the theme changes.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { isDark } from '../theme/appearance.ts';
import LabelBadge from './LabelBadge.svelte';

test('what an extension’s badge says can be read on its color, which follows the theme', async () => {
  isDark.set(false);
  const screen = await render(LabelBadge, { label: 'Hello', color: { light: '#aaffcc', dark: '#0b3d2e' } });
  const colors = (): string[] => {
    const { color, backgroundColor } = getComputedStyle(screen.getByText('Hello').element());
    return [color, backgroundColor];
  };
  // `#aaffcc` is 170, 255, 204: black text on the light color, white on the dark.
  expect(colors()).toEqual(['lch(0 0 0)', 'rgb(170, 255, 204)']);
  isDark.set(true);
  await expect.poll(colors).toEqual(['lch(100 0 0)', 'rgb(11, 61, 46)']);
});
