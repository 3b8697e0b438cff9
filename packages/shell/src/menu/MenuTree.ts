/*
 * Turns menu templates into trees that a shell can draw itself. A MenuTree drops needless
 * separators and makes a MenuEntry of each remaining item, and an entry with a submenu builds a
 * MenuTree in turn. The same ShowMenu function is handed down through the levels, so that `popup`
 * works on a submenu too.
 */
import type { Image } from '../Images.ts';
import type { Menu, MenuItem, MenuItemTemplate } from '../Menus.ts';
import { menuRoles } from './menuRoles.ts';

export type PopupOptions = Parameters<Menu['popup']>[0];

/** An entry as it was described, with what its role adds. */
export class MenuEntry implements MenuItem {
  readonly label: string;
  readonly role: string | undefined;
  readonly type: string;
  readonly submenu: MenuTree | undefined;
  readonly accelerator: string | undefined;
  readonly icon: Image | string | undefined;
  readonly visible: boolean;
  readonly enabled: boolean;
  checked: boolean;
  readonly #click: (() => void) | undefined;

  constructor(template: MenuItemTemplate, showMenu: ShowMenu) {
    // The roles are listed in small letters, so `selectAll` and `selectall` find the same entry.
    // What the template gives itself goes before what the role adds, even an empty label.
    const standard = template.role ? menuRoles[template.role.toLowerCase()] : undefined;
    if (template.role && !standard) throw new Error(`A menu entry has the unknown role "${template.role}"`);
    const submenu = template.submenu ?? standard?.submenu;
    this.role = template.role;
    this.label = template.label ?? standard?.label ?? '';
    this.type = template.type ?? (submenu ? 'submenu' : 'normal');
    this.accelerator = template.accelerator ?? standard?.accelerator;
    this.icon = template.icon;
    this.visible = template.visible ?? true;
    this.enabled = template.enabled ?? true;
    this.checked = template.checked ?? false;
    // The handler is looked up in the template at each click, and gets this entry, whose `checked`
    // is already the new value.
    this.#click = template.click && (() => template.click?.(this));
    if (submenu) {
      // A finished tree is taken as it is, so its entries stay shared with whoever built it.
      this.submenu = submenu instanceof MenuTree ? submenu : new MenuTree(entriesOf(submenu), showMenu);
    }
  }

  /** Runs what the entry was made for; false when that is its role's affair. */
  click(): boolean {
    // True, although nothing ran: the caller must not carry out the role of a disabled entry
    // either.
    if (!this.enabled) return true;
    if (this.type === 'checkbox') this.checked = !this.checked;
    this.#click?.();
    return this.#click !== undefined;
  }
}

export type ShowMenu = (menu: MenuTree, options: PopupOptions) => unknown;

export class MenuTree implements Menu {
  readonly items: MenuEntry[];
  readonly #showMenu: ShowMenu;

  constructor(template: (MenuItemTemplate | MenuItem)[], showMenu: ShowMenu) {
    this.#showMenu = showMenu;
    // Finished entries are kept, not copied, so a tree made from another's items shares their
    // `checked` state.
    this.items = template
      .filter(separatesSomething)
      .map(item => (item instanceof MenuEntry ? item : new MenuEntry(item, showMenu)));
  }

  popup(options?: PopupOptions): void {
    this.#showMenu(this, options);
  }

  /** Every entry, those of submenus too. */
  *entries(): Iterable<MenuEntry> {
    for (const item of this.items) {
      yield item;
      if (item.submenu) yield* item.submenu.entries();
    }
  }
}

/** Menus are put together of parts, each of which may be empty. */
function separatesSomething<Item extends { type?: string }>({ type }: Item, index: number, items: Item[]) {
  if (type !== 'separator') return true;
  // Index and neighbours are those of the unfiltered list: of separator, A, separator, separator,
  // B, only A, the second separator and B remain.
  return index > 0 && index < items.length - 1 && items[index - 1]?.type !== 'separator';
}

function entriesOf(submenu: (MenuItemTemplate | MenuItem)[] | Menu): (MenuItemTemplate | MenuItem)[] {
  return Array.isArray(submenu) ? submenu : submenu.items;
}
