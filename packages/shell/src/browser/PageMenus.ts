/*
 * Shows a menu by sending a plain description of it to the window's page and waiting for the id of
 * the chosen entry. Entries are objects that can't go there, so their positions in a flat list
 * stand for them, in shortcuts as in drawn menus. Whatever way an entry is chosen, it ends in
 * `#choose`.
 */
import type { MenuItem } from '../Menus.ts';
import { MenuEntry, type MenuTree, type PopupOptions } from '../menu/MenuTree.ts';
import { MenuTrees } from '../menu/MenuTrees.ts';
import type { AppWindow } from './AppWindow.ts';
import { logUnlessEnded } from './DevToolsSession.ts';
import { type DrawnEntry, drawMenu } from './drawMenu.ts';
import { shortcutOf } from './shortcutOf.ts';
import { shortcutText } from './shortcutText.ts';
import type { Shortcut } from './watchPage.ts';

interface PageMenusOptions {
  isMac: boolean;
  window: () => AppWindow | undefined;
  performRole: (role: string, window: AppWindow) => void;
  onDidChangeShortcuts: () => void;
}

/** The editing that the browser does by itself when its keys are pressed. */
const EDITING = new Set(['undo', 'redo', 'cut', 'copy', 'paste', 'selectall']);

/** Menus that are drawn over the window's page, and the shortcuts of the application menu, which is not drawn at all. */
export class PageMenus extends MenuTrees {
  readonly #options: PageMenusOptions;

  constructor(options: PageMenusOptions) {
    // The first function uses `this`, which exists only once `super` has returned, so the base
    // class may keep it but not call it while constructing.
    super((menu, popup) => this.#show(menu, popup).catch(logUnlessEnded), options.onDidChangeShortcuts);
    this.#options = options;
  }

  /**
   * Positions are taken before the filter, so they still fit `runShortcut`: if only the third
   * entry has a shortcut, its id is "2". They hold for the present menu only.
   */
  get shortcuts(): Shortcut[] {
    return this.#applicationEntries()
      .map(({ role = '', accelerator }, index) =>
        accelerator && !EDITING.has(role.toLowerCase())
          ? shortcutOf(String(index), accelerator, this.#options.isMac)
          : undefined,
      )
      .filter(shortcut => shortcut !== undefined);
  }

  runShortcut(id: string): void {
    const entry = this.#applicationEntries()[Number(id)];
    if (entry) this.#choose(entry);
  }

  async #show(menu: MenuTree, { x = 0, y = 0, callback }: PopupOptions = {}): Promise<void> {
    const entries = Array.from(menu.entries());
    // Submenus are numbered from the same list as their parent. In labels, `&File` becomes `File`
    // and `Cut && Paste` becomes `Cut & Paste`.
    const draw = (tree: MenuTree): DrawnEntry[] =>
      tree.items
        .filter(item => item.visible)
        .map(item => ({
          id: entries.indexOf(item),
          label: item.label.replace(/&(&?)/g, '$1'),
          type: item.type,
          shortcut: shortcutText(item.accelerator, this.#options.isMac),
          icon: typeof item.icon === 'string' ? '' : (item.icon?.toDataURL() ?? ''),
          enabled: item.enabled,
          checked: item.checked,
          submenu: item.submenu ? draw(item.submenu) : [],
        }));
    try {
      const id = await this.#options.window()?.webContents.run(drawMenu, draw(menu), x, y);
      const chosen = id === undefined ? undefined : entries[id];
      if (chosen) this.#choose(chosen);
    } finally {
      // Runs after the chosen entry's action, and also when nothing was chosen or the page has
      // gone.
      callback?.();
    }
  }

  choose(item: MenuItem): void {
    if (item instanceof MenuEntry) this.#choose(item);
  }

  /**
   * The role is performed only when `click` returns nothing truthy.
   */
  #choose(entry: MenuEntry): void {
    const window = this.#options.window();
    if (!entry.click() && entry.role && window) this.#options.performRole(entry.role, window);
  }

  #applicationEntries(): MenuEntry[] {
    return Array.from(this.getApplicationMenu()?.entries() ?? []);
  }
}
