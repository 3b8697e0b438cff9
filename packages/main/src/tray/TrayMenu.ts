/*
 * Builds the whole context menu of the tray anew from the content it is given, with the engines on
 * top, then the dashboard, the items of extensions and the way to quit. The same call passes the
 * status on to the icon, so menu and icon change together.
 */
import type { MenuItemTemplate, Menus } from '@velkor-desktop/shell/Menus';
import type { AnimatedTray, TrayStatus } from './AnimatedTray.ts';

export interface TrayContent {
  /** Providers and connections. */
  engines: MenuItemTemplate[];
  /** What extensions add. */
  items: MenuItemTemplate[];
  status: TrayStatus;
}

const separator: MenuItemTemplate = { type: 'separator' };

/** The menu of the tray icon. Shows nothing where there is no icon. */
export class TrayMenu {
  constructor(
    private readonly menus: Menus,
    private readonly animatedTray: AnimatedTray | undefined,
    private readonly showMainWindow: () => void,
  ) {
    // Gives the icon a menu with Dashboard and Quit before any engine is known.
    this.updateMenu({ engines: [], items: [], status: 'initialized' });
  }

  /**
   * Asked anew on each call, since the tray can be destroyed while this object lives on.
   */
  get hasIcon(): boolean {
    return this.animatedTray !== undefined && !this.animatedTray.tray.isDestroyed();
  }

  updateMenu({ engines, items, status }: TrayContent): void {
    if (!this.hasIcon) return;
    this.animatedTray?.tray.setContextMenu(
      this.menus.buildFromTemplate([
        ...engines,
        separator,
        { label: 'Dashboard', click: () => this.showMainWindow() },
        separator,
        ...items,
        separator,
        { label: 'Quit', role: 'quit' },
      ]),
    );
    this.animatedTray?.setStatus(status);
  }
}
