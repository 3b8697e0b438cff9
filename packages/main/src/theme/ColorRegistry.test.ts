/*
 * Runs `ColorRegistry` against a test configuration registry and a sender that records what goes
 * to the page. Before each test a new registry is filled with the built-in colours, so that tests
 * can add colours and themes without seeing one another's. The results are read back through the
 * registry's lists, through the choices and value of the appearance setting, and through the
 * number of `color-updated` messages. The second group follows extension themes from their
 * registration over their disposal to their return or to being forgotten.
 */
import type { ThemeContribution } from '@velkor-desktop/core-api/theme-contribution';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { ColorRegistry } from './ColorRegistry.ts';
import { ColorWithAlpha } from './ColorWithAlpha.ts';

const APPEARANCE = 'preferences.appearance';
const extension = { id: 'acme.themes' };

let apiSender: RecordingApiSender;
let configurationRegistry: ConfigurationRegistry;
let registry: ColorRegistry;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  apiSender = new RecordingApiSender();
  configurationRegistry = await createTestConfigurationRegistry({ apiSender });
  configurationRegistry.registerConfigurations([
    {
      id: APPEARANCE,
      title: 'Appearance',
      properties: { [APPEARANCE]: { type: 'string', enum: ['system', 'dark', 'light'], default: 'system' } },
    },
  ]);
  registry = new ColorRegistry(apiSender, configurationRegistry, createTestHost());
  registry.init();
});

afterEach(() => configurationRegistry.asyncDispose());

function theme(id: string, parent: string, colors: Record<string, string> = {}): ThemeContribution {
  return { id, name: id, parent, colors };
}

/**
 * An unknown colour gives undefined, but an unknown theme gives the dark theme's value, since
 * `listColors` falls back to that.
 */
function valueIn(themeName: string, id: string): string | undefined {
  return registry.listColors(themeName).find(color => color.id === id)?.value;
}

const chosenTheme = () => configurationRegistry.getConfiguration('preferences').get('appearance');
const offeredThemes = () => configurationRegistry.getConfigurationProperties()[APPEARANCE]?.enum;

describe('colors', () => {
  test('are listed in the order of their registration, with their CSS variable', () => {
    const colors = registry.listColors('dark');
    expect(colors[0]).toEqual({ id: 'default-text', cssVar: '--kx-default-text', value: '#fff' });
    expect(colors.at(-1)?.id).toBe('toast-info-bar-bg');
    expect(colors.find(({ id }) => id === 'terminal-ansiBlack')?.cssVar).toBe('--kx-terminal-ansiBlack');
  });

  test('without a high-contrast value show the plain one', () => {
    // `hcLight` is missing, so `hc-light` finds the value in its parent `light`, #111; `hcDark` is
    // there and hides the #222 of `dark`.
    registry.registerColor('sample', { light: '#111', dark: '#222', hcDark: '#333' });
    expect(['light', 'dark', 'hc-light', 'hc-dark'].map(name => valueIn(name, 'sample'))).toEqual([
      '#111',
      '#222',
      '#111',
      '#333',
    ]);
  });

  test('can be registered only once', () => {
    expect(() => registry.registerColor('default-text', { light: '#000', dark: '#fff' })).toThrow(
      'Color default-text already registered.',
    );
    expect(valueIn('light', 'default-text')).not.toBe('#000');
  });

  test('carry their alpha', () => {
    const see = (color: string, alpha: number) => new ColorWithAlpha(color).withAlpha(alpha).toString();
    // Hexadecimal colours take the `rgba` form, while this oklch one goes through `formatCss`,
    // which turns 87% into 0.87. With alpha 1 nothing is parsed and the text stays as written. NaN
    // needs a check of its own, as it is neither below 0 nor above 1.
    expect(see('#fff', 0.3)).toBe('rgba(255, 255, 255, 0.3)');
    expect(see('oklch(87% 0.1 286)', 0)).toBe('oklch(0.87 0.1 286 / 0)');
    expect(see('oklch(87% 0.1 286)', 1)).toBe('oklch(87% 0.1 286)');
    expect(() => see('#fff', 1.5)).toThrow('Alpha value must be between 0 and 1, got 1.5');
    expect(() => see('#fff', Number.NaN)).toThrow('got NaN');
    expect(() => see('no color', 0.5)).toThrow('Failed to parse color no color');
  });

  test('need a light and a dark value', () => {
    const builder = registry.color('sample').withLight(new ColorWithAlpha('#fff'));
    expect(() => builder.build()).toThrow('Color definition for sample is incomplete.');
  });

  test('are announced to the page, but not while the application starts', async () => {
    // `init` registers the built-in colours before it turns the messages on, hence none so far.
    // The new colour sends the first and the appearance the second; the zoom level is another key
    // and sends none.
    expect(apiSender.dataOf('color-updated')).toHaveLength(0);
    registry.registerColor('sample', { light: '#111', dark: '#222' });
    expect(apiSender.dataOf('color-updated')).toHaveLength(1);
    await configurationRegistry.updateConfigurationValue(APPEARANCE, 'dark');
    await configurationRegistry.updateConfigurationValue('preferences.zoomLevel', 2);
    expect(apiSender.dataOf('color-updated')).toHaveLength(2);
  });
});

describe('themes of extensions', () => {
  test('show their own colors, then those of their ancestors', () => {
    // `night` may be a parent within the same call because it stands before `midnight`. The
    // lineage is then `midnight`, `night`, `hc-dark`, `dark`: dark by its last member,
    // high-contrast by the third.
    registry.registerExtensionThemes(extension, [
      theme('night', 'hc-dark', { globalNavBg: '#012345', terminalAnsiRed: 'tomato' }),
      theme('midnight', 'night', { globalNavBg: '#000011' }),
    ]);
    expect(registry.listThemes()).toEqual(['light', 'dark', 'hc-light', 'hc-dark', 'night', 'midnight']);
    expect(valueIn('midnight', 'global-nav-bg')).toBe('#000011');
    expect(valueIn('midnight', 'terminal-ansiRed')).toBe('tomato');
    expect(valueIn('midnight', 'content-bg')).toBe(valueIn('hc-dark', 'content-bg'));
    expect(registry.getThemeInfo('midnight')).toEqual({ isDark: true, isHighContrast: true });
    // Registered after the themes, the colour is in none of their own values; without `hcDark` it
    // is found only in `dark`, at the end of the lineage.
    registry.registerColor('later', { light: '#111', dark: '#222' });
    expect(valueIn('midnight', 'later')).toBe('#222');
  });

  test('keep the parent’s color where theirs would break the style sheet', () => {
    registry.registerExtensionThemes(extension, [
      theme('night', 'dark', { globalNavBg: 'red; } * { color: red' }),
    ]);
    expect(valueIn('night', 'global-nav-bg')).toBe(valueIn('dark', 'global-nav-bg'));
  });

  test('tell their author of names that are no color’s', () => {
    registry.registerExtensionThemes(extension, [
      theme('night', 'dark', { globalNavBg: 'red', navBg: 'red' }),
    ]);
    expect(vi.mocked(console.warn).mock.calls).toEqual([
      ['Theme night of extension acme.themes: there is no color navBg'],
    ]);
  });

  test.each([
    ['Missing id property in theme. Extension acme.themes', theme('', 'dark')],
    ['Missing parent property in theme. Extension acme.themes', theme('day', '')],
    [
      'Theme already exists. Extension trying to register the same theme : acme.themes',
      theme('light', 'dark'),
    ],
    [
      'Theme already exists. Extension trying to register the same theme : acme.themes',
      theme('night', 'dark'),
    ],
    ['Parent theme dusk does not exist. It is defined in extension acme.themes.', theme('day', 'dusk')],
  ])('leave nothing behind when one is faulty: %s', (message, faulty) => {
    // `night` is sound and comes first, yet it isn't listed afterwards: all themes are checked
    // before one is added. In the fourth case it is there twice, so two themes have only one id
    // between them.
    expect(() => registry.registerExtensionThemes(extension, [theme('night', 'dark'), faulty])).toThrow(
      message,
    );
    expect(registry.listThemes()).toEqual(['light', 'dark', 'hc-light', 'hc-dark']);
    expect(offeredThemes()).toEqual(['system', 'dark', 'light']);
  });

  test('can be chosen while they are there, and the choice outlives a restart of the extension', async () => {
    const themes = registry.registerExtensionThemes(extension, [theme('night', 'dark')]);
    expect(offeredThemes()).toContain('night');
    await configurationRegistry.updateConfigurationValue(APPEARANCE, 'night');

    themes.dispose();
    expect(offeredThemes()).not.toContain('night');
    // The setting still names `night`, which no longer exists: colours come from `dark`, and an
    // unknown theme counts as dark and not high-contrast.
    expect(registry.listColors('night')).toEqual(registry.listColors('dark'));
    expect(registry.getThemeInfo('night')).toEqual({ isDark: true, isHighContrast: false });
    expect(chosenTheme()).toBe('night');

    // The setting doesn't change when the theme comes back, so the registry itself has to send the
    // one message. The new parent `light` shows that the second registration counts.
    const updates = apiSender.dataOf('color-updated').length;
    registry.registerExtensionThemes(extension, [theme('night', 'light')]);
    expect(apiSender.dataOf('color-updated')).toHaveLength(updates + 1);
    expect(registry.getThemeInfo('night')).toEqual({ isDark: false, isHighContrast: false });
  });

  test('give way to the system’s theme when their extension is gone for good', async () => {
    const themes = registry.registerExtensionThemes(extension, [theme('night', 'dark')]);
    await configurationRegistry.updateConfigurationValue(APPEARANCE, 'night');
    await registry.forgetExtensionThemes('acme.other');
    expect(chosenTheme()).toBe('night');
    // Disposal keeps the list of the extension's ids, by which `forgetExtensionThemes` sees that
    // the chosen theme was one of them.
    themes.dispose();
    await registry.forgetExtensionThemes(extension.id);
    expect(chosenTheme()).toBe('system');
  });

  test('outlive their parent', () => {
    const parents = registry.registerExtensionThemes(extension, [
      theme('day', 'light', { globalNavBg: '#fffff0' }),
    ]);
    registry.registerExtensionThemes({ id: 'acme.more' }, [theme('noon', 'day')]);
    // Hands `noon` over to `light`, the parent of `day`. If it still named `day`, the next line
    // would close a circle of `day` and `noon`, and looking up the lineage would recurse until the
    // stack is full. `noon` keeps #fffff0 because it copied its parent's values when it was added.
    parents.dispose();
    registry.registerExtensionThemes(extension, [theme('day', 'noon')]);
    expect(valueIn('noon', 'global-nav-bg')).toBe('#fffff0');
    expect(registry.getThemeInfo('day')).toEqual({ isDark: false, isHighContrast: false });
  });
});
