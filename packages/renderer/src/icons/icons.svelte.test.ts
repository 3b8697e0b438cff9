/*
 * Draws the icon components of this folder in a browser and measures them, then checks on one of
 * them how a label changes what assistive technology is told.
 */
import type { Component } from 'svelte';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import AuthenticationIcon from './AuthenticationIcon.svelte';

/**
 * The glob is eager because test.each needs the components while the tests are being collected.
 */
const icons = import.meta.glob<Component<{ size?: string; solid?: boolean }>>('./*Icon.svelte', {
  eager: true,
  import: 'default',
});

test.each(Object.entries(icons))('%s fills its square and is not cut off', async (_file, icon) => {
  for (const solid of [false, true]) {
    const { container } = await render(icon, { size: '48', solid });
    const square = container.querySelector('svg')?.getBoundingClientRect();
    // The group's box follows what is drawn, while that of the svg is 48 by 48 even if the drawing
    // is cut off.
    const drawing = container.querySelector('svg > g')?.getBoundingClientRect();
    if (!square || !drawing) throw new Error('nothing is drawn');
    expect([square.width, square.height]).toEqual([48, 48]);
    const margins = [
      drawing.left - square.left,
      drawing.top - square.top,
      square.right - drawing.right,
      square.bottom - drawing.bottom,
    ];
    // A negative margin means that the drawing sticks out on that side.
    expect(Math.min(...margins)).toBeGreaterThanOrEqual(0);
    expect(Math.max(drawing.width, drawing.height)).toBeGreaterThan(20);
  }
});

test('an icon takes a label, but keeps its own attributes; without a label it is decoration', async () => {
  const screen = await render(AuthenticationIcon, { 'aria-label': 'Default icon', role: 'none' });
  await expect.element(screen.getByRole('img', { name: 'Default icon' })).toBeVisible();
  // Without its label the icon must lose the role of an image too.
  await screen.rerender({ 'aria-label': undefined });
  expect(screen.getByRole('img').elements()).toEqual([]);
});
