/*
 * Drives the screen that picks an image to run, against a faked bridge with two engines whose
 * registry search and pulls fail. Since no pull can succeed, each route to the run page that the
 * tests reach must come from an image that the engine already has. The tests type a name, press a
 * button and compare the router's address with the expected one.
 */
import '../testing/fakePage.ts';
import '../page.css';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { router } from '../navigation/Router.ts';
import { routeForPage } from '../navigation/routeForPage.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import ExistingImageRunScreen from './ExistingImageRunScreen.svelte';

/**
 * The id comes from the first name, so "web:1" and "web:latest" below are two names of the one
 * image "sha256:web:1".
 */
const image = (...RepoTags: string[]): EngineImageInfo => ({
  ...{ engineId: 'docker.default', engineName: 'Docker', engineType: 'docker', RepoTags },
  ...{ Id: `sha256:${RepoTags[0]}`, Digest: '', Created: 1, Size: 1, isManifest: false },
});
const runRoute = (id: string, tag: string): string =>
  routeForPage({ page: 'image-run', parameters: { id, engineId: 'docker.default', tag } });

let images: Record<string, EngineImageInfo[]>;

beforeEach(() => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  images = { default: [image('redis-stack:latest'), image('web:1', 'web:latest')], other: [image('db:3')] };
  const containerConnections = [
    containerConnectionInfo({ name: 'default', displayName: 'Docker' }),
    containerConnectionInfo({ name: 'other', displayName: 'Other' }),
  ];
  providerInfos.set([providerInfo({ containerConnections })]);
  router.goto('/');
  page.answer({
    // Reads the variable at the time of the call, so a test can change the lists before it
    // renders. An unknown connection has no images.
    listImages: async ({ provider } = {}) => images[provider?.name ?? ''] ?? [],
    listImageTagsInRegistry: async () => ['latest'],
    searchImageInRegistry: async () => {
      throw new Error('This machine is offline');
    },
    getCancellableTokenSource: async () => 1,
    pullImage: async () => {
      throw new Error('no such host');
    },
  });
  // Vitest runs a function that beforeEach returns as the clean-up after the test.
  return () => log.mockRestore();
});

test('runs what the engine has, pulls what it lacks, and takes no image for another', async () => {
  const screen = await render(ExistingImageRunScreen);
  const field = screen.getByPlaceholder('Select or enter an image to run');
  // Two images give three options, as one of them has two names.
  await expect.element(screen.getByRole('option')).toHaveLength(3);
  await field.fill('web:1');
  await userEvent.keyboard('{Escape}');
  await screen.getByRole('button', { name: 'Run Image' }).click();
  await expect.poll(() => get(router).url).toBe(runRoute('sha256:web:1', 'web:1'));

  router.goto('/');
  // "redis" is only the beginning of "redis-stack", so it has to be pulled and must not run the
  // image that is there.
  await field.fill('redis');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Error while pulling image from Docker: no such host')).toBeVisible();
  expect(get(router).url).toBe('/');
  // A name without a tag means "latest". The pull would fail here as well, so the route shows that
  // the engine's own "web:latest" was used.
  await field.fill('web');
  await userEvent.keyboard('{Escape}');
  await screen.getByRole('button', { name: 'Pull Image and Run' }).click();
  await expect.poll(() => get(router).url).toBe(runRoute('sha256:web:1', 'web:latest'));
});

test('offers no image that has no name, as several would be called alike', async () => {
  // Both have the same name but different ids. The count stays at the three named options.
  images.default?.push(
    { ...image('<none>:<none>'), Id: 'first' },
    { ...image('<none>:<none>'), Id: 'second' },
  );
  const screen = await render(ExistingImageRunScreen);
  await expect.element(screen.getByRole('option')).toHaveLength(3);
});

test('another engine has other images', async () => {
  const screen = await render(ExistingImageRunScreen);
  const field = screen.getByPlaceholder('Select or enter an image to run');
  await field.fill('web:1');
  await userEvent.keyboard('{Escape}');
  await screen.getByLabelText('Container Engine', { exact: false }).click();
  await screen.getByRole('button', { name: 'Other' }).click();
  // The name was chosen among the images of the first engine, so it does not stay in the field
  // when the engine changes.
  await expect.element(field).toHaveValue('');
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(screen.getByRole('option')).toHaveTextContent('db:3');
});
