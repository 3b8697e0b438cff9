/*
 * Renders the hint with two known registries, one whose extension is missing and one whose
 * extension is installed, and checks what is offered for a failed pull. The outcome depends on the
 * registry in the image's name, on the error text and on whether the extension is there.
 */
import '../../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { router } from '../../navigation/Router.ts';
import RecommendedRegistryHint from './RecommendedRegistryHint.svelte';
import { recommendedRegistries } from './recommendedRegistries.ts';

/**
 * Both registries share the same error words, so the cases differ by name, installation and
 * message alone.
 */
const registry = (id: string, isInstalled: boolean) => ({
  ...{
    id,
    isInstalled,
    name: `Registry ${id}`,
    errors: ['denied', 'unauthorized'],
    extensionId: `acme.${id}`,
  },
  extensionDetails: { id: `acme.${id}`, displayName: id, fetchable: true, fetchLink: '', fetchVersion: '1' },
});

test('a refused image leads to the extension that helps with its registry', async () => {
  // Sets the store directly, so the hint doesn't depend on a loaded list.
  recommendedRegistries.set([registry('registry.example.com', false), registry('ghcr.io', true)]);
  const screen = await render(RecommendedRegistryHint, {
    imageName: 'registry.example.com/app',
    imageError: 'access denied',
  });
  await expect.element(screen.getByRole('button', { name: /^Install/ })).toBeVisible();
  await expect
    .element(screen.getByText(/^Install the.Registry registry.example.com extension to manage/))
    .toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Sign in...' })).not.toBeInTheDocument();

  // The registry is known, but this message contains neither `denied` nor `unauthorized`, so no
  // hint is expected.
  await screen.rerender({ imageName: 'ghcr.io/app', imageError: 'no such host' });
  await expect.element(screen.getByText(/extension/)).not.toBeInTheDocument();
  // Same image, now with a listed error: as its extension is installed, the way on is to sign in,
  // which ends at the authentication settings.
  await screen.rerender({ imageName: 'ghcr.io/app', imageError: 'unauthorized' });
  await screen.getByRole('button', { name: 'Sign in...' }).click();
  expect(get(router).path).toBe('/preferences/authentication-providers');
});
