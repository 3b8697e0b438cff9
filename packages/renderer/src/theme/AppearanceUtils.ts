import { AppearanceSettings } from '@velkor-desktop/core-api/appearance';
import { get } from 'svelte/store';
import { APPEARANCE, darkColorScheme, isDark } from './appearance.ts';

/** An image, or one for light and one for dark pages. */
export type ThemedImage = string | { light?: string; dark?: string };

export class AppearanceUtils {
  /** The theme whose colours are to be loaded. */
  async getTheme(): Promise<string> {
    const appearance = await window.getConfigurationValue(APPEARANCE);
    if (typeof appearance === 'string' && appearance !== AppearanceSettings.SystemEnumValue)
      return appearance;
    return darkColorScheme.matches ? AppearanceSettings.DarkEnumValue : AppearanceSettings.LightEnumValue;
  }

  getImage(image: ThemedImage | undefined): string | undefined {
    if (typeof image !== 'object') return image;
    return get(isDark) ? image.dark : image.light;
  }

  /** The value of a colour variable, never in its short form: #abc is #aabbcc. */
  getColor(name: string): string {
    const color = getComputedStyle(document.documentElement).getPropertyValue(name).trim();
    return color.length < 6 ? color.replace(/[^#]/g, '$&$&') : color;
  }
}
