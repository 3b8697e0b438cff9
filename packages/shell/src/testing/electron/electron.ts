/*
 * One recording shell supplies the windows, menus, dialogs and other parts that the application
 * gets here under Electron's names. `app` reads its windows from that same shell, and
 * `BrowserWindow` creates them there and tells `app` when one is created or closed. The
 * application's entry module is evaluated first, then `becomeReady` is called, and some calls
 * throw from that moment on. Shortcuts and notifications meet in `startMenu`, which both write.
 */
import { existsSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { MenuEntry } from '../../menu/MenuTree.ts';
import { PreventableEvent } from '../../PreventableEvent.ts';
import { FakeApplication } from '../FakeApplication.ts';
import type { FakeWindow } from '../FakeWindow.ts';
import { RecordingShell } from '../RecordingShell.ts';

/** Stands for Electron's module in the main process, as far as the application uses it. */

const session = {
  setSpellCheckerEnabled: (isOn: boolean): void => console.log(`The spell checker is ${isOn ? 'on' : 'off'}`),
};

class ElectronApplication extends FakeApplication {
  appUserModelId = '';
  readonly toastActivatorCLSID = '{6F0D6E3C-0000-4000-8000-000000000000}';
  dockIcon = 'electron.icns';
  /**
   * Showing the dock icon puts the default image back, so an image given to `setIcon` before
   * `show` is lost and has to be set again afterwards.
   */
  override readonly dock = {
    hide: () => {},
    show: async () => {
      this.dockIcon = 'electron.icns';
    },
    isVisible: () => true,
    setIcon: (path: string) => {
      this.dockIcon = path;
    },
  };
  readonly #ready = Promise.withResolvers<void>();
  #isReady = false;
  #isQuitting = false;

  /** Electron does this once the entry module has been evaluated. */
  becomeReady(): void {
    // Set before the event, so that its listeners already find `isReady()` true. What waits for
    // `whenReady()` runs after those listeners, since promise callbacks wait until the running
    // code has ended.
    this.#isReady = true;
    this.#ready.resolve();
    Reflect.apply(this.emit, this, ['session-created', session]);
  }

  isReady(): boolean {
    return this.#isReady;
  }

  override whenReady(): Promise<void> {
    return this.#ready.promise;
  }

  requestSingleInstanceLock(): boolean {
    return true;
  }

  releaseSingleInstanceLock(): void {}

  /**
   * Checks that the path exists but doesn't keep it: `getPath('userData')` answers `/userData`
   * whatever was set.
   */
  setPath(_name: string, path: string): void {
    if (!existsSync(path)) throw new Error(`${path} does not exist`);
  }

  getPath(name: string): string {
    return `/${name}`;
  }

  override setAppUserModelId(id = ''): void {
    this.appUserModelId = id;
  }

  setAboutPanelOptions(): void {}

  override showAboutPanel(): void {
    console.log('The about panel is open');
  }

  override disableHardwareAcceleration(): void {
    if (this.#isReady) throw new Error('This can only be called before app is ready');
  }

  /** As Electron does, also when a listener of `before-quit` asks again. */
  override quit(): void {
    // The flag is set only once no listener has prevented the request. A prevented one therefore
    // leaves it unset, and the next `quit` asks the listeners afresh.
    if (this.#isQuitting) return;
    const request = new PreventableEvent();
    this.emit('before-quit', request);
    if (request.defaultPrevented) return;
    // Has to come before the windows are closed: `windowClosed` would otherwise emit
    // `window-all-closed` in the middle of quitting.
    this.#isQuitting = true;
    for (const window of this.windows()) window.close();
    this.emit('will-quit', new PreventableEvent());
    process.exit(0);
  }

  override windowClosed(): void {
    if (this.windows().length === 0 && !this.#isQuitting) this.emit('window-all-closed');
  }

  override exit(exitCode = 0): void {
    process.exit(exitCode);
  }
}

const shellParts = new RecordingShell();

export const app = new ElectronApplication(() => shellParts.windows.getAllWindows());

/**
 * A plain function rather than an arrow function, because the application calls it with `new`. As
 * it returns an object, `new` gives that window instead of a fresh instance.
 */
export const BrowserWindow = Object.assign(
  function BrowserWindow(options: object): FakeWindow {
    console.log('BrowserWindow', JSON.stringify(options));
    const window = shellParts.windows.create(options);
    app.emit('web-contents-created', {}, window.webContents);
    window.on('closed', () => app.windowClosed());
    return window;
  },
  { getAllWindows: shellParts.windows.getAllWindows },
);

export const {
  clipboard,
  dialogs: dialog,
  messages: ipcMain,
  menus: Menu,
  images: nativeImage,
  theme: nativeTheme,
  displays: screen,
  pages: webContents,
  updateNotices: autoUpdater,
} = shellParts;

export { MenuEntry as MenuItem };

export const protocol = {
  registerSchemesAsPrivileged: (): void => {
    if (app.isReady()) throw new Error('This can only be called before app is ready');
  },
  handle: (): void => {},
};

interface Shortcut {
  target: string;
  args?: string;
  cwd?: string;
  appUserModelId?: string;
  toastActivatorClsid?: string;
}

/** The entries of the Start menu of Windows, by the names of their files. */
export const startMenu: Record<string, Shortcut> = {};

export const shell = {
  openExternal: shellParts.openExternal,
  // The file name alone is the key, so a shortcut written later under the same name in another
  // folder replaces the former.
  writeShortcutLink: (path: string, shortcut: Shortcut): boolean => {
    startMenu[basename(path)] = shortcut;
    return true;
  },
};

/**
 * A notification counts as known when the entry has the same id, the same activator and the folder
 * of the running program as `cwd`. If one of them differs while an id is set, the whole entry is
 * replaced by one with nothing but a target. The application has to write its shortcut before it
 * notifies.
 */
export function Notification(options: { title: string; body: string }): unknown {
  const { appUserModelId, toastActivatorCLSID } = app;
  const own = 'Electron.lnk';
  const entry = startMenu[own];
  const isKnown =
    entry?.appUserModelId === appUserModelId &&
    entry.toastActivatorClsid === toastActivatorCLSID &&
    entry.cwd === dirname(process.execPath);
  // What it starts then is Electron without an application.
  if (appUserModelId && !isKnown) startMenu[own] = { target: process.execPath };
  return shellParts.createNotification(options);
}

export function Tray(image: string): unknown {
  return shellParts.createTray(image);
}
