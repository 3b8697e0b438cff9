/*
 * Checks what the lazy screen shows when its code can't be loaded.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import LazyScreen from './LazyScreen.svelte';

test('a page whose code is gone says so instead of staying empty', async () => {
  // Rejects at once, as a failed dynamic import would, so both heading and reason must appear.
  const load = () => Promise.reject(new TypeError('Failed to fetch dynamically imported module'));
  const screen = await render(LazyScreen, { route: {}, load });
  await expect.element(screen.getByRole('heading')).toHaveTextContent("This page can't be loaded");
  await expect.element(screen.getByText('Failed to fetch dynamically imported module')).toBeVisible();
});
