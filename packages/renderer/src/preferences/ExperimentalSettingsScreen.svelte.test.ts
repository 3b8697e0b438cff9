/*
 * Renders the screen of experimental features in a browser against a faked bridge whose answers
 * come from one shared record of values. A write changes that record and sends the change back as
 * an event, so a test can look both at what was stored and at what the screen then shows. The
 * second test lets the write fail instead.
 */
import '../testing/fakePage.ts';
import '../page.css';
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import ExperimentalSettingsScreen from './ExperimentalSettingsScreen.svelte';

let values: Record<string, unknown>;

const listRecords = (): IConfigurationPropertyRecordedSchema[] =>
  Object.keys(values).map(id => ({
    id,
    title: id,
    parentId: 'a',
    type: 'object',
    scope: 'DEFAULT',
    description: id,
    experimental: {},
    hidden: id === 'hidden',
    locked: id === 'locked',
  }));

beforeEach(() => {
  // An empty object counts as switched on, since Boolean({}) is true; undefined and false count as
  // off.
  values = { one: false, two: {}, three: undefined, hidden: false, locked: false };
  page.answer({
    getConfigurationValue: async key => values[key],
    isExperimentalConfigurationEnabled: async key => Boolean(values[key]),
    updateExperimentalConfigurationValue: async (key, value) => {
      values[key] = value;
      // Sent after the value is stored, so that a listener which reads again gets the new one.
      page.send('configuration-changed', { key, value });
    },
  });
});

test('switches all features that are shown and may be changed, and no others', async () => {
  const screen = await render(ExperimentalSettingsScreen, { properties: listRecords() });
  const all = screen.getByRole('checkbox', { name: 'Enable all experimental features' });
  await expect.element(all).not.toBeChecked();
  await all.click();
  await expect.element(screen.getByRole('checkbox', { name: 'three' })).toBeChecked();
  expect(values).toEqual({ one: {}, two: {}, three: {}, hidden: false, locked: false });
  // Only one and three are written: two is on already, hidden and locked are left out.
  expect(window.updateExperimentalConfigurationValue).toHaveBeenCalledTimes(2);
  await expect.element(all).toBeChecked();

  // No event tells of this change, so the screen can learn of it only through the new records.
  values.one = false;
  await screen.rerender({ properties: listRecords() });
  await expect.element(all).not.toBeChecked();
});

test('a switch that fails says why, and shows what holds', async () => {
  vi.mocked(window.updateExperimentalConfigurationValue).mockRejectedValue(new Error('The disk is full'));
  const screen = await render(ExperimentalSettingsScreen, { properties: listRecords() });
  const all = screen.getByRole('checkbox', { name: 'Enable all experimental features' });
  await all.click();
  await expect.element(screen.getByText('The disk is full')).toBeVisible();
  await expect.element(all).toBeEnabled();
  await expect.element(all).not.toBeChecked();
});
