import { builtInColors } from '@velkor-desktop/main/theme/builtInColors';

const COLOR_FIELDS = { light: 'light', dark: 'dark', 'hc-light': 'hcLight', 'hc-dark': 'hcDark' } as const;

export type ThemeName = keyof typeof COLOR_FIELDS;

export const THEMES: ThemeName[] = ['light', 'dark', 'hc-light', 'hc-dark'];

/** Shows the page in a built-in theme, by the same variables and marks on the root as in the application. */
export function applyTheme(theme: ThemeName): void {
  const root = document.documentElement;
  const isDark = theme.endsWith('dark');
  root.classList.toggle('dark', isDark);
  for (const name of ['hc-light', 'hc-dark']) root.classList.toggle(name, name === theme);
  root.style.colorScheme = isDark ? 'dark' : 'light';
  for (const color of builtInColors()) {
    root.style.setProperty(`--kx-${color.id}`, color[COLOR_FIELDS[theme]]);
  }
}
