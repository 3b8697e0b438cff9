/*
 * Checks which entries a right click on the navigation bar offers, depending on the place, the
 * link text under the pointer and the settings, and how choosing an entry changes the list of
 * hidden items. openMenu() puts the settings into a test registry before the menu is made. Each
 * click builds the entries anew, so they follow what the registry holds at that moment.
 */
import { expect, test, vi } from 'vitest';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { NavbarContextMenu } from './NavbarContextMenu.ts';

async function openMenu(settings: Record<string, unknown> = {}) {
  const registry = await createTestConfigurationRegistry();
  for (const [key, value] of Object.entries(settings)) await registry.updateConfigurationValue(key, value);
  const names = ['Containers', 'Kubernetes', 'Kubernetes > Nodes', 'A&B&C'];
  // Here `visible` is fixed and doesn't follow the settings: Kubernetes counts as hidden
  // throughout, so choosing it asks for it to be shown.
  const menu = new NavbarContextMenu(registry, () =>
    names.map((name, index) => ({ name, index, visible: name !== 'Kubernetes' })),
  );
  const click = (linkText: string, x = 20, y = 200) => menu.buildNavigationMenu({ x, y, linkText });
  // A label that isn't offered is passed over silently; only the expectation after it would fail.
  const choose = (label: string, linkText = '') =>
    click(linkText)
      .find(entry => entry.label === label)
      ?.click?.();
  const hidden = () => registry.getConfiguration().get('navbar.disabledItems');
  return { registry, click, choose, hidden };
}

/**
 * The separator has no label, hence the undefined. `Kubernetes > Nodes` is missing because entries
 * within a group get no toggle.
 */
const toggles = [undefined, 'Containers', 'Kubernetes', 'A&&B&C'];

// A row without x or y gets the defaults of click(), 20 and 200. Both borders lie outside: x 160
// is already beside a bar of the default width 160, and y 76 still belongs to the header.
test.each([
  { linkText: 'Containers\nthe newest (12)', shown: ['Hide Containers', ...toggles] },
  { linkText: 'Containers (12)', shown: ['Hide Containers', ...toggles] },
  { linkText: 'A&B&C', shown: ['Hide A&&B&C', ...toggles] },
  { linkText: 'Settings', shown: toggles },
  { linkText: 'Kubernetes > Nodes', shown: toggles },
  { linkText: 'Containers', y: 76, shown: toggles },
  { linkText: 'Containers', x: 160, shown: [] },
  {
    linkText: 'Containers',
    x: 160,
    settings: { 'preferences.navigationBarWidth': 240 },
    shown: ['Hide Containers', ...toggles],
  },
  {
    linkText: '',
    settings: { 'navbar.itemOrder': ['Pods'], 'navbar.disabledItems': ['Pods'] },
    shown: ['Reset Order', 'Show All', ...toggles],
  },
])('a click on "$linkText" offers $shown', async ({ linkText, x, y, settings, shown }) => {
  const { click } = await openMenu(settings);
  const labels = click(linkText, x, y).map(({ label }) => label);
  expect(labels).toEqual(shown);
});

test('entries are hidden, shown, and shown all together', async () => {
  const { choose, hidden } = await openMenu({ 'navbar.disabledItems': ['Pods', 'Kubernetes'] });
  choose('Hide Containers', 'Containers (3)');
  // The click doesn't hand back the promise of its save, so the test has to poll. A newly hidden
  // name goes to the end of the list.
  await vi.waitFor(() => expect(hidden()).toEqual(['Pods', 'Kubernetes', 'Containers']));
  choose('Kubernetes');
  await vi.waitFor(() => expect(hidden()).toEqual(['Pods', 'Containers']));
  choose('Show All');
  await vi.waitFor(() => expect(hidden()).toEqual([]));
});
