/*
 * Checks where the form and details pages lead when they are closed, and what a form shows while
 * there is no container engine. The page trail and the router are shared by the tests, so they are
 * set anew before each one.
 */
import '../testing/fakePage.ts';
import type { Component } from 'svelte';
import { get } from 'svelte/store';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import EngineRequiredFormPage from '../engines/EngineRequiredFormPage.svelte';
import { currentPage, lastPage } from '../navigation/pageTrail.ts';
import { router } from '../navigation/Router.ts';
import HistoryDetailsPage from './HistoryDetailsPage.svelte';
import HistoryFormPage from './HistoryFormPage.svelte';

beforeEach(() => {
  lastPage.set({ name: 'Images', path: '/images' });
  currentPage.set({ name: 'Pull an Image', path: '/images/pull' });
  router.goto('/images/pull');
});

test.each<Component<{ title: string }>>([HistoryFormPage, HistoryDetailsPage])(
  'leads back to where the user came from',
  async component => {
    const screen = await render(component, { title: 'Image' });
    await expect.element(screen.getByLabelText('Page Name')).toHaveTextContent('Pull an Image');
    await screen.getByRole('button', { name: 'Close' }).click();
    expect(get(router).url).toBe('/images');
    // The page is still mounted and has to follow the store: its link takes the new name, and a
    // click on it leads to the new path.
    lastPage.set({ name: 'Containers', path: '/containers' });
    await screen.getByText('Containers').click();
    expect(get(router).url).toBe('/containers');
  },
);

test('a form without an engine shows how to get one, until there is one', async () => {
  const screen = await render(EngineRequiredFormPage, { title: 'Pull', showEmptyScreen: true });
  const hint = screen.getByRole('heading', { name: 'No Container Engine' });
  await expect.element(hint).toBeVisible();
  // `title` isn't given again, since properties left out here keep their values.
  await screen.rerender({ showEmptyScreen: false });
  await expect.element(hint).not.toBeInTheDocument();
});
