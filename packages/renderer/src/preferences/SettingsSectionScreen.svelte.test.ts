/*
 * Renders the page of a settings section with a fixed list of records and checks which of them
 * appear. A helper shows the page for a key and returns a function that reads the visible names
 * afresh, so that tests can poll it after a context change or a search. The last test checks the
 * border between two keys of which one begins with the other.
 */
import '../testing/fakePage.ts';
import '../page.css';
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import SettingsSectionScreen from './SettingsSectionScreen.svelte';

type Setting = IConfigurationPropertyRecordedSchema;

const setting = (parentId: string, displayName: string, more: Partial<Setting> = {}): Setting => ({
  id: `${parentId}.${displayName}`,
  parentId,
  title: parentId,
  displayName,
  type: 'string',
  scope: 'DEFAULT',
  ...more,
});

const properties = [
  setting('preferences.b', 'Second'),
  setting('preferences.acme.kind', 'Kind', { markdownDescription: 'Behind a **Proxy**' }),
  setting('preferences.acme.kindred', 'Kindred'),
  setting('preferences.b', 'Hidden', { hidden: true }),
  setting('preferences.b', 'Elsewhere', { scope: 'ContainerConnection' }),
  setting('preferences.b', 'Both', { scope: ['Onboarding', 'DEFAULT'], when: 'tool.isInstalled' }),
  setting('other', 'Other'),
];

async function show(key: string) {
  const screen = await render(SettingsSectionScreen, { key, properties });
  const names = ['Kind', 'Kindred', 'Second', 'Hidden', 'Elsewhere', 'Both', 'Other'];
  // Exact, because Kind is also the beginning of Kindred.
  const shown = () => names.filter(name => screen.getByText(name, { exact: true }).elements().length > 0);
  return { screen, shown };
}

beforeEach(() => {
  page.answer({ getConfigurationValue: async () => '', telemetryPage: async () => {} });
});

test('shows the settings of a section, and those that come to be of use', async () => {
  const { screen, shown } = await show('preferences');
  await expect.poll(shown).toEqual(['Kind', 'Kindred', 'Second']);
  await expect.element(screen.getByRole('heading', { level: 1, name: 'Preferences' })).toBeVisible();
  // The names above come in the order of the list in show, so only the headings prove that the
  // page sorts its groups: preferences.b comes first in the records and last here.
  const headings = screen.getByRole('heading', { level: 2 }).elements();
  expect(headings.map(({ textContent }) => textContent)).toEqual([
    'Preferences.acme.kind',
    'Preferences.acme.kindred',
    'Preferences.b',
  ]);

  page.send('context-value-updated', { key: 'tool.isInstalled', value: true });
  await expect.poll(shown).toEqual(['Kind', 'Kindred', 'Second', 'Both']);

  const content = screen.getByRole('region', { name: 'Content' }).element();
  // The content must overflow, or scrollTop would stay 0 and the check below would hold without a
  // reset.
  screen.container.style.height = '300px';
  content.scrollTop = 100;
  await screen.getByRole('textbox', { name: 'search preferences' }).fill('preferences');
  await expect.poll(() => content.scrollTop).toBe(0);
  // Found through the markdown description of Kind, whatever the case of the letters.
  await screen.getByRole('textbox', { name: 'search preferences' }).fill('PROXY');
  await expect.poll(shown).toEqual(['Kind']);
  await screen.getByRole('textbox', { name: 'search preferences' }).fill('none');
  await expect.element(screen.getByText('No Settings Found')).toBeVisible();
});

test("an extension's page has no settings of another whose name goes on", async () => {
  // A bare prefix comparison would let preferences.acme.kindred in as well.
  const { shown } = await show('preferences.acme.kind');
  await expect.poll(shown).toEqual(['Kind']);
});
