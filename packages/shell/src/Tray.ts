/*
 * Declares a tray icon whose image, tooltip and menu can be replaced later, and which reports
 * clicks as notices.
 */
import type { Image } from './Images.ts';
import type { Menu } from './Menus.ts';
import type { Notices } from './Notices.ts';

/** The application's icon in the system's tray. */
export interface Tray extends Notices<{ click: [] }> {
  setImage(image: Image | string): void;
  setToolTip(text: string): void;
  setContextMenu(menu: Menu | null): void;
  isDestroyed(): boolean;
  destroy(): void;
}
