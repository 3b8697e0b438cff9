/*
 * Builds and shows the menu of a right click in the window's page. install() listens for the
 * page's event, and each click gathers its entries afresh from the link, the editing state, the
 * navigation bar and the application menu. The page is told when the menu opens and when it
 * closes, and a choice of developer tools is also sent to it as a message.
 */
import type { MenuItemTemplate, Menus } from '@velkor-desktop/shell/Menus';
import type { ContextMenuParams } from '@velkor-desktop/shell/Page';
import type { Window } from '@velkor-desktop/shell/Window';
import { getHiddenMenus } from './getHiddenMenus.ts';

const EXTENSION_PAGE = '/contribs/';
const WEBVIEW_PAGE = '/webviews/';

/**
 * The menu of a right click: editing, the choice of what the navigation bar shows, the application's own menus where no menu
 * bar shows them and, in development mode, the developer tools of an extension's page.
 */
export class PageContextMenu {
  constructor(
    private readonly menus: Menus,
    private readonly window: Window,
    private readonly isDevelopmentMode: () => boolean,
    private readonly buildNavigationMenu: (params: ContextMenuParams) => MenuItemTemplate[],
  ) {}

  install(): void {
    const page = this.window.webContents;
    page.on('context-menu', (_event, params) => {
      const entries = [
        ...this.#developerToolsEntries(params.linkURL),
        ...editingEntries(params),
        ...this.buildNavigationMenu(params),
        { type: 'separator' },
        ...getHiddenMenus(this.menus),
      ];
      const menu = this.menus.buildFromTemplate(entries);
      if (menu.items.length === 0) return;
      // Sent before the popup, so that the page hears of the opening ahead of the closing that the
      // callback reports.
      page.send('context-menu:visible', true);
      menu.popup({
        window: this.window,
        x: params.x,
        y: params.y,
        callback: () => {
          // The window can go while its menu is still open, and sending to a destroyed page would
          // throw.
          if (!page.isDestroyed()) page.send('context-menu:visible', false);
        },
      });
    });
  }

  /**
   * Takes what follows the marker in the link: `/contribs/my%20tool` is labelled with `my tool`,
   * while the page receives `my-tool`. A link without either marker, such as an empty one, gives
   * no entry.
   */
  #developerToolsEntries(link: string): MenuItemTemplate[] {
    if (!this.isDevelopmentMode()) return [];
    const page = this.window.webContents;
    const extension = link.split(EXTENSION_PAGE)[1];
    if (extension) {
      return [
        {
          label: `Open DevTools of ${decodeURI(extension)} Extension`,
          click: () => page.send('dev-tools:open-extension', extension.replaceAll('%20', '-')),
        },
      ];
    }
    const webview = link.split(WEBVIEW_PAGE)[1];
    if (!webview) return [];
    return [
      {
        label: 'Open DevTools of the webview',
        click: () => page.send('dev-tools:open-webview', webview),
      },
    ];
  }
}

/**
 * In an editable place all four entries appear and the flags only grey them out. Elsewhere there
 * is just copy, and a selection of nothing but whitespace doesn't count.
 */
function editingEntries({ isEditable, selectionText, editFlags }: ContextMenuParams): MenuItemTemplate[] {
  if (isEditable) {
    return [
      { role: 'cut', enabled: editFlags.canCut },
      { role: 'copy', enabled: editFlags.canCopy },
      { role: 'paste', enabled: editFlags.canPaste },
      { role: 'selectAll', enabled: editFlags.canSelectAll },
    ];
  }
  return selectionText.trim() ? [{ role: 'copy' }] : [];
}
