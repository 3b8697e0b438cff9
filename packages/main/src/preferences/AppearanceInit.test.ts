/*
 * Checks how changes of the configuration reach the theme and the page. `start` runs
 * `AppearanceInit` on a registry made anew for each test and returns a plain object in place of
 * the shell's theme, whose `themeSource` the tests read.
 */
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test } from 'vitest';
import type { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { AppearanceInit } from './AppearanceInit.ts';

const apiSender = new RecordingApiSender();
let registry: ConfigurationRegistry;

beforeEach(async () => {
  registry = await createTestConfigurationRegistry({ apiSender });
});

function start(): { themeSource: 'system' | 'light' | 'dark' } {
  const theme: { themeSource: 'system' | 'light' | 'dark' } = { themeSource: 'system' };
  new AppearanceInit(registry, apiSender, { theme }).init();
  return theme;
}

test('the colour scheme follows the theme, from the start on', async () => {
  // Set before `start`, so that the first scheme comes from `init` and not from a change event.
  await registry.updateConfigurationValue('preferences.appearance', 'dark');
  const theme = start();
  const schemes = [theme.themeSource];
  // Neither `forest`, which is no built-in value, nor a removed setting has a scheme, so both give
  // `system`.
  for (const name of ['light', 'hc-dark', 'forest', 'hc-light', undefined]) {
    await registry.updateConfigurationValue('preferences.appearance', name);
    schemes.push(theme.themeSource);
  }
  expect(schemes).toEqual(['dark', 'light', 'dark', 'system', 'light', 'system']);
});

test('the page hears when the search bar is switched on, or its setting removed', async () => {
  start();
  for (const value of [{}, false, undefined]) {
    await registry.updateConfigurationValue('titleBar.searchBar', value);
  }
  // Three updates give two messages, as `false` sends none.
  expect(apiSender.dataOf('search-bar-enabled')).toEqual([true, false]);
});
