import { existsSync } from 'node:fs';
import { FakeApplication } from '../FakeApplication.ts';
import type { FakeWindow } from '../FakeWindow.ts';
import { RecordingShell } from '../RecordingShell.ts';

/** Stands for Electron's module in the main process, as far as the application uses it. */

class ElectronApplication extends FakeApplication {
  readonly #ready = Promise.withResolvers<void>();
  #isReady = false;

  /** Electron does this once the entry module has been evaluated. */
  becomeReady(): void {
    this.#isReady = true;
    this.#ready.resolve();
  }

  override whenReady(): Promise<void> {
    return this.#ready.promise;
  }

  setPath(_name: string, path: string): void {
    if (!existsSync(path)) throw new Error(`${path} does not exist`);
  }

  override disableHardwareAcceleration(): void {
    if (this.#isReady) throw new Error('This can only be called before app is ready');
  }

  protected override end(): void {
    process.exit(0);
  }

  override exit(exitCode = 0): void {
    process.exit(exitCode);
  }
}

const shellParts = new RecordingShell();

export const app = new ElectronApplication(() => shellParts.windows.getAllWindows());

export const BrowserWindow = Object.assign(
  function BrowserWindow(options: object): FakeWindow {
    console.log('BrowserWindow', JSON.stringify(options));
    return shellParts.windows.create(options);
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

export const shell = { openExternal: shellParts.openExternal };

export const safeStorage = { ...shellParts.secrets, getSelectedStorageBackend: () => 'gnome_libsecret' };

export function Notification(options: { title: string; body: string }): unknown {
  return shellParts.createNotification(options);
}

export function Tray(image: string): unknown {
  return shellParts.createTray(image);
}
