/*
 * Keeps the image, tool tip and menu that a tray was last given, for a test to read. Destroying it
 * only sets a flag, and a test emits `click` itself.
 */
import { EventEmitter } from 'node:events';
import type { Image } from '../Images.ts';
import type { Menu } from '../Menus.ts';
import type { Tray } from '../Tray.ts';

export class FakeTray extends EventEmitter<{ click: [] }> implements Tray {
  image: Image | string | undefined;
  toolTip = '';
  menu: Menu | null = null;
  #isDestroyed = false;

  setImage(image: Image | string): void {
    this.image = image;
  }

  setToolTip(text: string): void {
    this.toolTip = text;
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  destroy(): void {
    this.#isDestroyed = true;
  }
}
