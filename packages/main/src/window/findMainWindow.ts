import type { Shell } from '@velkor-desktop/shell/Shell';
import type { Window } from '@velkor-desktop/shell/Window';

/** The application has one window at a time, and none before the first or when it has been closed. */
export function findMainWindow({ windows }: Pick<Shell, 'windows'>): Window | undefined {
  return windows.getAllWindows().find(window => !window.isDestroyed());
}
