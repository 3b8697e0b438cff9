/*
 * Builds menus that share one way of being shown, and holds the application menu, which is the
 * default one until another is set.
 */
import type { Menu, MenuItem, MenuItemTemplate, Menus } from '../Menus.ts';
import { MenuTree, type ShowMenu } from './MenuTree.ts';
import { defaultMenu } from './menuRoles.ts';

/** Menus as trees; how one is shown is up to the shell. */
export class MenuTrees implements Menus {
  readonly #showMenu: ShowMenu;
  readonly #onDidChange: () => void;
  #applicationMenu: MenuTree | null;

  constructor(showMenu: ShowMenu, onDidChange: () => void = () => {}) {
    this.#showMenu = showMenu;
    this.#onDidChange = onDidChange;
    // Needs `#showMenu` to be set already. The listener isn't told of this first menu.
    this.#applicationMenu = this.buildFromTemplate(defaultMenu);
  }

  buildFromTemplate(template: (MenuItemTemplate | MenuItem)[]): MenuTree {
    return new MenuTree(template, this.#showMenu);
  }

  getApplicationMenu(): MenuTree | null {
    return this.#applicationMenu;
  }

  setApplicationMenu(menu: Menu | null): void {
    // The new tree has a list of its own but shares finished entries with the given menu. Null
    // leaves the application without a menu.
    this.#applicationMenu = menu && this.buildFromTemplate(menu.items);
    this.#onDidChange();
  }
}
