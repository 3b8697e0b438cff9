import { dirname, join } from 'node:path';
import {
  app,
  autoUpdater,
  BrowserWindow,
  clipboard,
  type Dock,
  dialog,
  ipcMain,
  Menu,
  MenuItem,
  type NativeImage,
  Notification,
  nativeImage,
  nativeTheme,
  screen,
  shell,
  Tray,
  webContents,
} from 'electron';
import electronUpdater from 'electron-updater';
import type { Menus } from '../Menus.ts';
import { defaultMenu } from '../menu/menuRoles.ts';
import { openSecretStoreEntry } from '../openSecretStoreEntry.ts';
import { quitOnSignals } from '../quitOnSignals.ts';
import type { Shell } from '../Shell.ts';
import { StoredKeySecrets } from '../StoredKeySecrets.ts';
import { ElectronInstanceLock } from './ElectronInstanceLock.ts';
import { receivePageMessages } from './receivePageMessages.ts';
import { servePage } from './servePage.ts';

const menus: Menus = Menu;

/** Only macOS shows a menu bar. Elsewhere it is part of the frame, in place of which the page draws its title bar. */
const menusWithoutBar: Menus = {
  buildFromTemplate: template => menus.buildFromTemplate(template),
  getApplicationMenu: () => menus.getApplicationMenu(),
  setApplicationMenu: menu => menus.setApplicationMenu(menu),
  choose(item) {
    const [window] = BrowserWindow.getAllWindows();
    if (item instanceof MenuItem) item.click({}, window, window?.webContents);
  },
};

/**
 * Before its first notification, Electron looks for an entry of its own program's name, folder and ids. It would make one that
 * opens itself alone.
 */
function createStartMenuEntry(appUserModelId: string): void {
  const folder = join(app.getPath('appData'), 'Microsoft', 'Windows', 'Start Menu', 'Programs');
  for (const name of [app.name, 'Electron']) {
    const isWritten = shell.writeShortcutLink(join(folder, `${name}.lnk`), {
      target: process.execPath,
      args: `"${app.getAppPath()}"`,
      cwd: dirname(process.execPath),
      appUserModelId,
      toastActivatorClsid: app.toastActivatorCLSID,
    });
    if (!isWritten) console.error(`Unable to create an entry of the Start menu in ${folder}`);
  }
}

/** The Dock takes the icon of the program, which is Electron's own, and does so again whenever it is to show one. */
function keepDockIcon(dock: Dock, icon: string): void {
  const show = dock.show.bind(dock);
  void app.whenReady().then(() => dock.setIcon(icon));
  dock.show = async () => {
    await show();
    dock.setIcon(icon);
  };
}

/** Most of Electron's own objects serve as they are. What Electron keeps of itself goes into the given folder. */
export function electronShell(folder: string): Shell {
  app.setPath('userData', folder);
  // Or a file whose name ends in `.asar` looks like a folder, and images are built with one in its place.
  process.noAsar = true;
  // Not the built copy, whose name changes with its content.
  const icon = join(app.getAppPath(), 'packages', 'renderer', 'src', 'icons', 'logo.png');
  // On its own, the panel names Electron and its version, and on Linux nothing at all.
  app.setAboutPanelOptions({
    applicationName: app.name,
    applicationVersion: app.getVersion(),
    version: '',
    iconPath: icon,
  });
  // It would underline the names of containers, and fetch dictionaries for that.
  app.on('session-created', session => session.setSpellCheckerEnabled(false));
  // It would show itself with the first certificate of the user's that fits, to whoever a picture comes from.
  app.on('select-client-certificate', (event, _page, _url, _certificates, choose) => {
    event.preventDefault();
    choose();
  });
  // Nobody could answer a page that objects to its end.
  app.on('web-contents-created', (_event, page) =>
    page.on('will-prevent-unload', event => event.preventDefault()),
  );
  const files = servePage();
  // While it starts, Electron sets handlers of its own, which quit in order at the first signal only.
  void app.whenReady().then(() => quitOnSignals(app));
  if (app.dock) keepDockIcon(app.dock, icon);
  // Electron's own one offers the documentation of Electron as help.
  if (process.platform !== 'darwin') menus.setApplicationMenu(menus.buildFromTemplate(defaultMenu));
  return {
    app,
    instanceLock: new ElectronInstanceLock(folder),
    windows: {
      create: options => {
        // Elsewhere windows have the program's own icon.
        const window = new BrowserWindow(process.platform === 'linux' ? { icon, ...options } : options);
        return Object.assign(window, {
          loadFile: (path: string) => window.loadURL(files.publishPage(path)),
        });
      },
      getAllWindows: () => BrowserWindow.getAllWindows(),
    },
    pages: webContents,
    messages: receivePageMessages(ipcMain),
    menus: process.platform === 'darwin' ? menus : menusWithoutBar,
    dialogs: dialog,
    displays: screen,
    images: nativeImage,
    theme: nativeTheme,
    // Not Electron's own: what one shell has encrypted, the other has to read.
    secrets: new StoredKeySecrets(openSecretStoreEntry),
    clipboard,
    openExternal: url => shell.openExternal(url),
    createNotification: options => new Notification(options),
    createStartMenuEntry,
    createTray: (image: NativeImage | string) => new Tray(image),
    // Made when it is first asked for, as it looks for the installed application.
    get updater() {
      return electronUpdater.autoUpdater;
    },
    updateNotices: autoUpdater,
  };
}
