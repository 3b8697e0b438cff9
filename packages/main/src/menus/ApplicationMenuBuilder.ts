/*
 * Rebuilds the shell's current application menu as a new one, leaving most entries as they are. In
 * the view menu, the zoom entries are replaced by ones that call the application's zoom handler,
 * and the help menu moves to the end with an About entry added. The result is only returned:
 * putting it in place is up to the caller.
 */
import type { Menu, MenuItem, MenuItemTemplate } from '@velkor-desktop/shell/Menus';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { Host } from '../host/Host.ts';
import { isWindows } from '../host/platform.ts';
import { findMainWindow } from '../window/findMainWindow.ts';
import type { ZoomLevelHandler } from '../window/ZoomLevelHandler.ts';

type Zoom = Pick<ZoomLevelHandler, 'zoomIn' | 'zoomOut' | 'resetZoom'>;

/** Fits the shell's menu to the application: its zoom is kept, and it says which version runs. */
export class ApplicationMenuBuilder {
  constructor(
    private readonly zoom: Zoom,
    private readonly shell: Pick<Shell, 'app' | 'dialogs' | 'menus' | 'windows'>,
    private readonly host: Host,
  ) {}

  /** Nothing when the shell has no application menu. */
  build(): Menu | undefined {
    const { menus } = this.shell;
    const current = menus.getApplicationMenu();
    if (!current) return undefined;
    // Without a help menu this is undefined, the filter below drops nothing, and a new Help with a
    // separator and About is added.
    const help = current.items.find(({ role }) => role === 'help');
    return menus.buildFromTemplate([
      ...current.items
        .filter(item => item !== help)
        .map(item => {
          const { label, role, submenu } = item;
          // The role is compared in lower case, so viewMenu matches too. Menus without a submenu
          // pass through unchanged.
          if (role?.toLowerCase() !== 'viewmenu' || !submenu) return item;
          return { role, label, submenu: this.#withOwnZoom(submenu.items) };
        }),
      {
        role: 'help',
        label: help?.label ?? 'Help',
        submenu: [...(help?.submenu?.items ?? []), { type: 'separator' }, this.#about()],
      },
    ]);
  }

  /**
   * Replaces entries by their exact label, in their old places; a label missing from the menu gets
   * no visible entry.
   */
  #withOwnZoom(items: MenuItem[]): (MenuItem | MenuItemTemplate)[] {
    const entries = [
      // `Plus` stands for the key with Shift, `=` for the same one without.
      { label: 'Zoom In', key: 'Plus', otherKeys: ['=', 'numadd'], click: () => this.zoom.zoomIn() },
      { label: 'Zoom Out', key: '-', otherKeys: ['numsub'], click: () => this.zoom.zoomOut() },
      { label: 'Actual Size', key: '0', otherKeys: ['num0'], click: () => this.zoom.resetZoom() },
    ];
    const own = new Map(
      entries.map(({ label, key, click }) => [
        label,
        { label, accelerator: `CommandOrControl+${key}`, click },
      ]),
    );
    // The additional keys become four hidden entries, such as "Zoom In alt" with
    // CommandOrControl+=. Being invisible, they are also skipped by isCommand in
    // ApplicationMenuCommands.
    return [
      ...items.map(item => own.get(item.label) ?? item),
      // An entry has one shortcut only.
      ...entries.flatMap(({ label, otherKeys, click }) =>
        otherKeys.map(key => ({
          label: `${label} alt`,
          accelerator: `CommandOrControl+${key}`,
          visible: false,
          click,
        })),
      ),
    ];
  }

  #about(): MenuItemTemplate {
    return { label: 'About', click: () => void this.#showAbout() };
  }

  /**
   * Shows a message box on Windows when there is a main window to attach it to, and the shell's
   * own panel otherwise. A failing message box is logged, as the click handler does not wait for
   * the result.
   */
  async #showAbout(): Promise<void> {
    const { app, dialogs } = this.shell;
    const window = findMainWindow(this.shell);
    if (!isWindows(this.host) || !window) {
      app.showAboutPanel();
      return;
    }
    const message = `Version ${app.getVersion()}`;
    try {
      await dialogs.showMessageBox(window, { title: `About ${app.name}`, message, buttons: ['OK'] });
    } catch (error: unknown) {
      console.error('Unable to show the version', error);
    }
  }
}
