import type { Notices } from './Notices.ts';

/** The system's preference for light or dark, and the application's own choice over it. */
export interface Theme extends Notices<{ updated: [] }> {
  readonly shouldUseDarkColors: boolean;
  themeSource: 'system' | 'light' | 'dark';
}
