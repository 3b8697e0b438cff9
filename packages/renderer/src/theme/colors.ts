import type { ColorInfo } from '@velkor-desktop/core-api/color';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';
import { AppearanceUtils } from './AppearanceUtils.ts';

/** The colours of the theme in force. */
export const colorsInfos = writable<ColorInfo[]>([]);

/** Whether the first colours have come; also when they can't, as the page must not wait for them in vain. */
export const colorsSettled = writable(false);

/** The dark themes' colours, for parts of the page that are dark in every theme. */
export const darkContextColorsInfos = writable<ColorInfo[]>([]);
export const hcDarkContextColorsInfos = writable<ColorInfo[]>([]);

new EventFedStore({
  name: 'colors',
  store: colorsInfos,
  after: 'system-ready',
  events: ['color-updated', 'extension-stopped', 'extensions-started'],
  pageEvents: ['appearance-changed', 'extensions-already-started'],
  load: async () => {
    try {
      const theme = await new AppearanceUtils().getTheme();
      const [colors, dark, hcDark] = await Promise.all([
        window.listColors(theme),
        window.listColors('dark'),
        window.listColors('hc-dark'),
      ]);
      darkContextColorsInfos.set(dark);
      hcDarkContextColorsInfos.set(hcDark);
      return colors;
    } finally {
      colorsSettled.set(true);
    }
  },
}).setupWithPause();
