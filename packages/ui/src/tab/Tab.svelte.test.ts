/*
 * Renders a tab as a link and follows it from selected to unselected. Its identifiers are derived
 * from the title, and its look is compared by the names of theme colours.
 */
import '../theme.css';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { nameColors } from '../testing/nameColors.ts';
import Tab from './Tab.svelte';

const colorName = nameColors(['tab-highlight', 'tab-text', 'tab-text-highlight']);

test('links to its view and is highlighted while selected', async () => {
  const screen = await render(Tab, { selected: true, url: '/pods/web/kube', title: 'Kube YAML' });
  const link = screen.getByRole('link', { name: 'Kube YAML' });
  await expect.element(link).toHaveAttribute('href', '/pods/web/kube');
  // The title is put into lower case and its space is kept: 'Kube YAML' becomes 'kube yaml'.
  await expect.element(link).toHaveAttribute('id', 'open-tabs-list-kube yaml-link');
  await expect.element(link).toHaveAttribute('aria-controls', 'open-tabs-list-kube yaml-panel');

  // A function, because the styles must be read anew after the rerender. The line below the tab
  // belongs to the link's parent, the text colour to the link.
  const look = () => {
    const box = link.element().parentElement ?? link.element();
    return [getComputedStyle(box).borderBottomColor, getComputedStyle(link.element()).color].map(colorName);
  };
  expect(look()).toEqual(['tab-highlight', 'tab-text-highlight']);
  await expect.element(link).toHaveAttribute('aria-current', 'page');
  await screen.rerender({ selected: false });
  await expect.element(link).not.toHaveAttribute('aria-current');
  expect(look()).toEqual(['transparent', 'tab-text']);
});
