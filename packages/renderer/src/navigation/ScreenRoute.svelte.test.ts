/*
 * A details screen is driven through the shared router, and the tests watch three things: when the
 * screen opens and closes, what the page trail remembers, and which page views reach telemetry.
 * The fake page is imported ahead of the other modules, so that it is evaluated before them.
 */
import '../testing/fakePage.ts';
import { flushSync } from 'svelte';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import DetailsRoute from '../testing/DetailsRoute.svelte';
import { page } from '../testing/fakePage.ts';
import { currentPage, history, lastPage } from './pageTrail.ts';
import { router } from './Router.ts';

test('another tab is another part of the same screen, another thing another screen', async () => {
  const visits: string[] = [];
  const screen = await render(DetailsRoute, { onvisit: (event: string) => visits.push(event) });
  router.goto('/things/1/summary');
  await expect.element(screen.getByText('Summary of 1')).toBeVisible();

  router.goto('/things/1/logs');
  await expect.element(screen.getByText('Logs of 1')).toBeVisible();
  await expect.element(screen.getByText('Summary of 1')).not.toBeInTheDocument();
  // Changing the tab neither closes nor reopens the screen.
  expect(visits).toEqual(['open 1']);
  // A tab only rewrites the path of the last history entry, as both addresses begin with
  // "/things/1". The last page stays the list, and the current page keeps the name of the details
  // page.
  expect([get(history).at(-1)?.path, get(lastPage).path, get(currentPage).name]).toEqual([
    '/things/1/logs',
    '/things',
    'Details',
  ]);

  router.goto('/things/2/logs');
  await expect.element(screen.getByText('Logs of 2')).toBeVisible();
  expect(visits).toEqual(['open 1', 'close 1', 'open 2']);
});

test('a screen that was shown before takes the place of another one at once', async () => {
  const screen = await render(DetailsRoute, { onvisit: () => {} });
  router.goto('/things/1/logs');
  await expect.element(screen.getByText('Logs of 1')).toBeVisible();
  router.goto('/other');
  await expect.element(screen.getByText('Other')).toBeVisible();
  router.goto('/things/2/logs');
  // The check below doesn't retry, so the new screen has to be there after this one flush.
  flushSync();
  expect(screen.container).toHaveTextContent('Logs of 2');
});

test('only pages that stay open are recorded, whatever order the last ones go in', async () => {
  page.answer({ telemetryPage: async () => {} });
  await render(DetailsRoute, { onvisit: () => {} });
  // The calls are read anew on every poll; vi.mocked changes only the type.
  const views = (): unknown[] => vi.mocked(window.telemetryPage).mock.calls.map(([name]) => name);

  // Both calls run without a pause, so the 200 ms timer of "Other" is cancelled before it fires.
  router.goto('/other');
  router.goto('/things/1/summary');
  await expect.poll(views).toEqual(['Things/Details/Summary']);
  router.goto('/other');
  await expect.poll(views).toEqual(['Things/Details/Summary', 'Other']);
  router.goto('/things/2/summary');
  // The third view counts although its name was recorded before.
  await expect.poll(views).toHaveLength(3);
});
