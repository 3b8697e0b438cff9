import type { Image } from './Images.ts';
import type { BaseWindow } from './Window.ts';

export interface MenuItemTemplate {
  id?: string;
  label?: string;
  /** A standard entry, such as `copy` or `quit`: the shell knows its label, shortcut and action. */
  role?: string;
  /** `separator`, `checkbox`, … */
  type?: string;
  submenu?: (MenuItemTemplate | MenuItem)[] | Menu;
  click?(...args: unknown[]): void;
  /** A shortcut, such as `CommandOrControl+Plus`; it also works while the entry is hidden. */
  accelerator?: string;
  icon?: Image | string;
  visible?: boolean;
  enabled?: boolean;
  checked?: boolean;
}

export interface MenuItem {
  readonly label: string;
  readonly role?: string;
  readonly type: string;
  readonly visible: boolean;
  readonly submenu?: Menu;
}

export interface Menu {
  readonly items: MenuItem[];
  /** Opens as a context menu. The callback runs when it has closed. */
  popup(options?: { window?: BaseWindow; x?: number; y?: number; callback?: () => void }): void;
}

export interface Menus {
  buildFromTemplate(template: (MenuItemTemplate | MenuItem)[]): Menu;
  /** The shell's default menu until another is set. */
  getApplicationMenu(): Menu | null;
  setApplicationMenu(menu: Menu | null): void;
  /** Does what an entry stands for. Only where no menu bar shows the application menu: others then offer its entries. */
  choose?(item: MenuItem): void;
}
