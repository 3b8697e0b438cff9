/*
 * Turns the appearance setting into two flags, dark and high contrast, which other code can
 * subscribe to. A refresh runs when the configuration properties come and when the relay reports a
 * change of the setting. It reads the value through `window`, and the flags then come from the
 * system's scheme, from the table of built-in themes or, for another name, from the theme info
 * that `window` gives.
 */
import { AppearanceSettings } from '@velkor-desktop/core-api/appearance';
import type { ThemeInfo } from '@velkor-desktop/core-api/color';
import { writable } from 'svelte/store';
import { configurationChangeRelay } from '../stores/configurationChangeRelay.ts';
import { configurationProperties } from '../stores/configurationProperties.ts';

export const APPEARANCE = `${AppearanceSettings.SectionName}.${AppearanceSettings.Appearance}`;

const BUILT_IN_THEMES: Record<string, ThemeInfo> = {
  [AppearanceSettings.LightEnumValue]: { isDark: false, isHighContrast: false },
  [AppearanceSettings.LightHCEnumValue]: { isDark: false, isHighContrast: true },
  [AppearanceSettings.DarkEnumValue]: { isDark: true, isHighContrast: false },
  [AppearanceSettings.DarkHCEnumValue]: { isDark: true, isHighContrast: true },
};

/** Whether the page is to be dark, as the main process or the system has it. */
export const darkColorScheme = window.matchMedia('(prefers-color-scheme: dark)');

/**
 * Follows the system's scheme until a value of the setting has been read.
 */
export const isDark = writable(darkColorScheme.matches);
export const isHighContrast = writable(false);

/** Takes the flags from a value of the appearance setting. */
export async function updateAppearanceFlags(appearance: string): Promise<void> {
  try {
    // A built-in theme needs no call; only an unknown name has to wait for `getThemeInfo`.
    const theme =
      appearance === AppearanceSettings.SystemEnumValue
        ? { isDark: darkColorScheme.matches, isHighContrast: false }
        : (BUILT_IN_THEMES[appearance] ?? (await window.getThemeInfo(appearance)));
    // Set only once the theme is known, so that a failed lookup leaves both flags as they were.
    isDark.set(theme.isDark);
    isHighContrast.set(theme.isHighContrast);
  } catch (error: unknown) {
    console.error(`Error getting theme info for ${appearance}`, error);
  }
}

export async function refreshAppearanceFlags(): Promise<void> {
  try {
    const appearance = await window.getConfigurationValue(APPEARANCE);
    // An unset or empty value changes nothing.
    if (appearance) await updateAppearanceFlags(String(appearance));
  } catch (error: unknown) {
    console.error(`Error getting configuration value ${APPEARANCE}`, error);
  }
}

configurationProperties.subscribe(properties => {
  // Until the first settings have come, none can be read.
  if (properties.length > 0) void refreshAppearanceFlags();
});
configurationChangeRelay.addEventListener(APPEARANCE, refreshAppearanceFlags);
