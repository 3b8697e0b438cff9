import { AppearanceSettings } from '@velkor-desktop/core-api/appearance';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { NavigationItemState } from '@velkor-desktop/core-api/navigation-item-state';
import type { MenuItemTemplate } from '@velkor-desktop/shell/Menus';
import type { ContextMenuParams } from '@velkor-desktop/shell/Page';

const DISABLED_ITEMS = 'navbar.disabledItems';
const ITEM_ORDER = 'navbar.itemOrder';
const DEFAULT_WIDTH = 160;
/** Above the bar's entries. */
const HEADER_HEIGHT = 76;
const ALWAYS_SHOWN = new Set(['Accounts', 'Settings']);
/** In the name of an entry that belongs to a group. */
const NESTED = ' > ';

type Click = Pick<ContextMenuParams, 'x' | 'y' | 'linkText'>;

/** Lets the user choose what the navigation bar shows, with a right click on it. */
export class NavbarContextMenu {
  constructor(
    private readonly configurationRegistry: IConfigurationRegistry,
    /** The bar's entries, as the page last told them. */
    private readonly getItems: () => readonly NavigationItemState[],
  ) {}

  /** Empty for a click beside the bar. */
  buildNavigationMenu({ x, y, linkText }: Click): MenuItemTemplate[] {
    if (x >= this.#getNavWidth()) return [];
    return [
      ...(linkText && y > HEADER_HEIGHT ? this.#buildHideMenuItem(computeItemName(linkText)) : []),
      ...this.#buildReset('Reset Order', ITEM_ORDER, 'error resetting item order'),
      ...this.#buildReset('Show All', DISABLED_ITEMS, 'error clearing hidden navigation items'),
      ...this.#buildNavigationToggleMenuItems(),
    ];
  }

  #buildHideMenuItem(name: string): MenuItemTemplate[] {
    if (ALWAYS_SHOWN.has(name) || name.includes(NESTED)) return [];
    return [{ label: `Hide ${escapeLabel(name)}`, click: () => this.#updateNavbarHiddenItem(name, false) }];
  }

  #buildReset(label: string, key: string, failure: string): MenuItemTemplate[] {
    return this.#getList(key).length > 0 ? [{ label, click: () => this.#save(key, [], failure) }] : [];
  }

  #buildNavigationToggleMenuItems(): MenuItemTemplate[] {
    const items = this.getItems().filter(({ name }) => !name.includes(NESTED));
    if (items.length === 0) return [];
    return [
      { type: 'separator' },
      ...items.map(({ name, visible }) => ({
        label: escapeLabel(name),
        type: 'checkbox',
        checked: visible,
        click: () => this.#updateNavbarHiddenItem(name, !visible),
      })),
    ];
  }

  #updateNavbarHiddenItem(name: string, visible: boolean): void {
    const others = this.#getList(DISABLED_ITEMS).filter(disabled => disabled !== name);
    this.#save(DISABLED_ITEMS, visible ? others : [...others, name], 'error disabling item');
  }

  #getList(key: string): unknown[] {
    const list = this.configurationRegistry.getConfiguration().get(key);
    return Array.isArray(list) ? list : [];
  }

  #save(key: string, list: unknown[], failure: string): void {
    this.configurationRegistry
      .updateConfigurationValue(key, list)
      .catch((error: unknown) => console.error(failure, error));
  }

  #getNavWidth(): number {
    const { SectionName, NavigationBarWidth } = AppearanceSettings;
    return this.configurationRegistry.getConfiguration(SectionName).get(NavigationBarWidth, DEFAULT_WIDTH);
  }
}

/** The entry's name, of a link that may go on with a count, such as `Containers (12)`, and with further lines. */
function computeItemName(linkText: string): string {
  return linkText.replace(/\s\(\d+\)$/, '').split('\n')[0] ?? '';
}

/** A menu takes a single ampersand for the mark of a key. */
function escapeLabel(label: string): string {
  return label.replace('&', '&&');
}
