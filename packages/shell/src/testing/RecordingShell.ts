/*
 * Puts the fakes together into one shell whose recorded parts write to a single list, so that a
 * test can check the order of calls across parts. Windows, trays and notifications are made on
 * demand and recorded in the same way. The open windows are one shared list, from which the
 * application, `windows` and `pages` answer.
 */
import { EventEmitter } from 'node:events';
import type { DesktopNotificationOptions } from '../DesktopNotification.ts';
import { DisplayList } from '../DisplayList.ts';
import type { Image, Images } from '../Images.ts';
import type { InstanceLock, InstanceLockEvents } from '../InstanceLock.ts';
import { MenuTrees } from '../menu/MenuTrees.ts';
import type { Page } from '../Page.ts';
import { PageMessageTable } from '../PageMessageTable.ts';
import type { Shell } from '../Shell.ts';
import type { Theme } from '../Theme.ts';
import type { WindowOptions } from '../Window.ts';
import { FakeApplication } from './FakeApplication.ts';
import { FakeDialogs } from './FakeDialogs.ts';
import { FakeTray } from './FakeTray.ts';
import { FakeUpdater } from './FakeUpdater.ts';
import { FakeWindow } from './FakeWindow.ts';
import { type Call, recordCalls } from './recordCalls.ts';

const screen = { x: 0, y: 0, width: 1920, height: 1080 };

/**
 * A whole shell for tests. `calls` lists in order what was done to it (`['window.show']`, `['tray.setToolTip', 'ready']`);
 * its parts keep their state, and a test fires their events with `emit`. `messages.invoke` and `messages.send` speak for a
 * page.
 */
export class RecordingShell implements Shell {
  /**
   * Has to stay the first field: the parts below are given this very list while they are made.
   */
  readonly calls: Call[] = [];
  readonly #windows: FakeWindow[] = [];

  /**
   * The function reads the list at each call, so windows that are created later are found as well.
   */
  readonly app = this.#record('app', new FakeApplication(() => this.#windows));
  readonly instanceLock = this.#record('instanceLock', new FakeInstanceLock());
  readonly messages = new PageMessageTable();
  /**
   * Of the menus, only being shown is recorded.
   */
  readonly menus = new MenuTrees((menu, options) => this.calls.push(['menu.popup', menu, options]));
  readonly dialogs = this.#record('dialogs', new FakeDialogs());
  readonly displays = new DisplayList([{ bounds: screen, workArea: screen }]);
  readonly theme = new FakeTheme();
  readonly clipboard = this.#record('clipboard', new FakeClipboard());
  readonly updater = this.#record('updater', new FakeUpdater());
  readonly updateNotices = new EventEmitter<{ 'before-quit-for-update': [] }>();

  readonly windows = {
    create: (options: WindowOptions): FakeWindow => {
      this.calls.push(['windows.create', options]);
      const window = this.#record('window', new FakeWindow(options));
      // What is listed is the recorded window, the same object that `create` returns, so a test
      // can compare them.
      this.#windows.push(window);
      // Comes after the window is listed, so a listener can already find the page by its id.
      this.app.emit('web-contents-created', {}, window.webContents);
      window.on('closed', () => {
        // The window leaves the list before the application hears of it, which then sees only
        // those that are left. `closed` comes once for each window, so the index is always found.
        this.#windows.splice(this.#windows.indexOf(window), 1);
        this.app.windowClosed();
      });
      return window;
    },
    // A copy, as closing windows while going through the list itself would skip some.
    getAllWindows: (): FakeWindow[] => [...this.#windows],
  };

  readonly pages = {
    // Finds only the pages of open windows: once its window has closed, an id gives undefined.
    fromId: (id: number): Page | undefined =>
      this.#windows.map(window => window.webContents).find(page => page.id === id),
  };

  readonly images: Images = {
    createFromPath: path => fakeImage(path),
    // The bytes of "ab" become `data:;base64,YWI=`, by which a test can recognize the image.
    createFromBuffer: buffer => fakeImage(`data:;base64,${buffer.toString('base64')}`),
    createFromDataURL: url => fakeImage(url),
  };

  /**
   * Reversing the bytes makes the encrypted form differ from most texts, yet easy to undo: "abc"
   * is stored as "cba".
   */
  readonly secrets = {
    encryptStringAsync: async (text: string) => Buffer.from(text).reverse(),
    // `reverse` works in place, so it gets a copy. Otherwise decrypting would change the caller's
    // buffer, and a second attempt would give the wrong text.
    decryptStringAsync: async (encrypted: Buffer) => ({
      result: Buffer.from(encrypted).reverse().toString(),
    }),
  };

  async openExternal(url: string): Promise<void> {
    this.calls.push(['openExternal', url]);
  }

  createStartMenuEntry(appUserModelId: string): void {
    this.calls.push(['createStartMenuEntry', appUserModelId]);
  }

  createTray(image: Image | string): FakeTray {
    this.calls.push(['createTray', image]);
    const tray = this.#record('tray', new FakeTray());
    // Set directly, as the image was given on creation and not by a call of `setImage`.
    tray.image = image;
    return tray;
  }

  createNotification(options: DesktopNotificationOptions): FakeNotification {
    this.calls.push(['createNotification', options]);
    return this.#record('notification', new FakeNotification());
  }

  /** The arguments of every call of this name. */
  callsOf(name: string): unknown[][] {
    // Leaves out the name: `['tray.setToolTip', 'ready']` gives `['ready']`. Without such calls
    // the result is empty.
    return this.calls.filter(call => call[0] === name).map(([, ...args]) => args);
  }

  #record<Part extends object>(name: string, part: Part): Part {
    return recordCalls(name, part, this.calls);
  }
}

class FakeInstanceLock extends EventEmitter<InstanceLockEvents> implements InstanceLock {
  /**
   * A test sets this to false to play a start while another instance is running.
   */
  isOnlyInstance = true;

  async request(): Promise<boolean> {
    return this.isOnlyInstance;
  }

  release(): void {}
}

class FakeTheme extends EventEmitter<{ updated: [] }> implements Theme {
  shouldUseDarkColors = false;
  themeSource: Theme['themeSource'] = 'system';
}

class FakeClipboard {
  text = '';

  async writeText(text: string): Promise<void> {
    this.text = text;
  }

  async readText(): Promise<string> {
    return this.text;
  }
}

class FakeNotification extends EventEmitter<{ click: [] }> {
  show(): void {}

  close(): void {}
}

function fakeImage(source: string): Image {
  // The source itself serves as the data URL, even when it is a path, and only an empty one makes
  // an empty image.
  return { isEmpty: () => source === '', toDataURL: () => source };
}
