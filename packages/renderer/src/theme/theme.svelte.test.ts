/*
 * Runs the theme code against a faked page in which the only colour of a theme has the theme's
 * name as its value, so that the computed `--kx-sample` tells whose colours are in force. The
 * first tests change the setting or the system's scheme, send the events that announce it, and
 * poll the document until it has followed. The others call the flags and the helpers directly.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import AppearanceApplier from './AppearanceApplier.svelte';
import { AppearanceUtils } from './AppearanceUtils.ts';
import { darkColorScheme, isDark, isHighContrast, updateAppearanceFlags } from './appearance.ts';
import ThemeColorsStyle from './ThemeColorsStyle.svelte';

const root = document.documentElement;
const setting = { key: 'preferences.appearance' };

/** Stands for the setting; every theme has one colour, its name. */
let appearance: string | undefined;

beforeEach(() => {
  appearance = 'light';
  page.answer({
    // Reads the variable at each call, so that a test can choose another theme without a new
    // answer.
    getConfigurationValue: async () => appearance,
    // One entry is enough: the flags are refreshed only when the list of properties isn't empty.
    getConfigurationProperties: async () => ({ [setting.key]: { title: '', parentId: '' } }),
    listColors: async theme => [{ id: 'sample', cssVar: '--kx-sample', value: theme }],
    getThemeInfo: async () => ({ isDark: false, isHighContrast: true }),
  });
});
afterEach(() => vi.restoreAllMocks());

test('a chosen theme reaches the colours, the marks of the page and the parts that are dark in every theme', async () => {
  await render(ThemeColorsStyle);
  await render(AppearanceApplier);
  const bar = document.createElement('div');
  bar.dataset.kxForceTheme = 'dark';
  document.body.append(bar);
  const colors = (): string[] =>
    [root, bar].map(element => getComputedStyle(element).getPropertyValue('--kx-sample'));

  // The colours are loaded for the first time only after this event.
  window.dispatchEvent(new Event('system-ready'));
  await expect.poll(colors).toEqual(['light', 'dark']);
  expect(root.style.colorScheme).toBe('light');

  // Stands for a style that other code has put on the root. It must outlast the change of theme,
  // which writes to the same element.
  root.style.setProperty('--spacing-leftnavbar', '160px');
  appearance = 'hc-dark';
  // Colours and flags are refreshed apart, so each needs an event of its own.
  page.send('color-updated');
  page.send('configuration-changed', setting);
  await expect.poll(colors).toEqual(['hc-dark', 'dark']);
  await expect.poll(() => [root.className, root.style.colorScheme]).toEqual(['dark hc-dark', 'dark']);
  expect(root.style.getPropertyValue('--spacing-leftnavbar')).toBe('160px');
  // The colours have been loaded twice by now, and must have replaced the earlier ones instead of
  // adding a second element.
  expect(document.querySelectorAll('#velkor-desktop-colors-styles')).toHaveLength(1);
  bar.remove();
});

test('with the system theme, a change of the system turns colours and marks alike', async () => {
  appearance = 'system';
  // The colours and the flags both read `matches` from this one object, so a single spy turns them
  // together.
  const scheme = vi.spyOn(darkColorScheme, 'matches', 'get').mockReturnValue(false);
  await render(ThemeColorsStyle);
  await render(AppearanceApplier);
  window.dispatchEvent(new Event('system-ready'));
  // "light" has five characters, fewer than six, so `getColor` takes it for a short form and
  // doubles each of them.
  await expect.poll(() => new AppearanceUtils().getColor('--kx-sample')).toBe('lliigghhtt');
  expect(root).not.toHaveClass('dark');

  // Has to come before the event, as whoever hears that reads `matches` anew.
  scheme.mockReturnValue(true);
  darkColorScheme.dispatchEvent(new Event('change'));
  await expect.poll(() => getComputedStyle(root).getPropertyValue('--kx-sample')).toBe('dark');
  await expect.poll(() => root.className).toBe('dark');
});

test('the flags of a contributed theme are those of the theme it descends from', async () => {
  // Not a built-in name, so the flags are those that `getThemeInfo` answers with.
  await updateAppearanceFlags('sunrise');
  expect([get(isDark), get(isHighContrast)]).toEqual([false, true]);

  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  page.answer({ getThemeInfo: () => Promise.reject(new Error('gone')) });
  await updateAppearanceFlags('sunset');
  expect(errors).toHaveBeenCalledWith('Error getting theme info for sunset', expect.any(Error));
  // Still the flag of "sunrise", as the failed lookup has set nothing.
  expect(get(isHighContrast)).toBe(true);
});

test('a themed image without one for the current theme is none', () => {
  isDark.set(true);
  const utils = new AppearanceUtils();
  expect(utils.getImage({ light: 'a', dark: 'b' })).toBe('b');
  expect(utils.getImage({ light: 'a' })).toBeUndefined();
  expect(utils.getImage('a')).toBe('a');
});

test('a computed colour never has its short form', async () => {
  // The space in front is trimmed before the length is taken: "#abc" has four characters and is
  // doubled, while "#0a0b0c" has seven and stays.
  root.style.setProperty('--kx-short', ' #abc');
  root.style.setProperty('--kx-long', '#0a0b0c');
  const utils = new AppearanceUtils();
  expect(['--kx-short', '--kx-long'].map(name => utils.getColor(name))).toEqual(['#aabbcc', '#0a0b0c']);
});
