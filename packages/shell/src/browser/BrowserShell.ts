import { spawnSync } from 'node:child_process';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { DesktopNotificationOptions } from '../DesktopNotification.ts';
import { DisplayList } from '../DisplayList.ts';
import { FileInstanceLock } from '../FileInstanceLock.ts';
import { LocalFiles } from '../LocalFiles.ts';
import { openSecretStoreEntry } from '../openSecretStoreEntry.ts';
import type { ShellOptions } from '../openShell.ts';
import type { Page } from '../Page.ts';
import { PageMessageTable } from '../PageMessageTable.ts';
import { RecentFailures } from '../RecentFailures.ts';
import type { Shell } from '../Shell.ts';
import { StoredKeySecrets } from '../StoredKeySecrets.ts';
import type { Rectangle, WindowOptions } from '../Window.ts';
import { AppWindow } from './AppWindow.ts';
import { BrowserApplication } from './BrowserApplication.ts';
import { BrowserDialogs } from './BrowserDialogs.ts';
import { BrowserNotification } from './BrowserNotification.ts';
import type { BrowserPage, PageContext } from './BrowserPage.ts';
import { BrowserProcess } from './BrowserProcess.ts';
import { BrowserTheme } from './BrowserTheme.ts';
import { browserArguments } from './browserArguments.ts';
import type { Companion } from './Companion.ts';
import { logUnlessEnded } from './DevToolsSession.ts';
import { dataImages } from './dataImages.ts';
import { findBrowser } from './findBrowser.mjs';
import { getBrowserFolder } from './getBrowserFolder.ts';
import { LastLook } from './LastLook.ts';
import { openWithSystem } from './openWithSystem.ts';
import { PageMenus } from './PageMenus.ts';
import { performRole } from './performRole.ts';
import { SilentPort } from './SilentPort.ts';

const isMac = process.platform === 'darwin';
const DEBUGGING_PORT = /^--remote-debugging-port=(\d+)$/;

/**
 * The shell on machines without Electron: the main process runs on Node.js, and the installed browser shows its window. It
 * has no tray icon, no dock, no login items and no self-update.
 */
export class BrowserShell implements Shell {
  readonly messages = new PageMessageTable();
  readonly displays = new DisplayList([]);
  readonly images = dataImages;
  readonly theme: BrowserTheme;
  readonly openExternal = openWithSystem;
  readonly dialogs = new BrowserDialogs(() => this.#openWindow?.webContents, homedir());
  readonly menus = new PageMenus({
    isMac,
    window: () => this.#openWindow,
    performRole: (role, window) => performRole(role, window, this.app),
    onDidChangeShortcuts: () => this.#eachPage(page => page.updateShortcuts()),
  });
  readonly secrets = new StoredKeySecrets(openSecretStoreEntry);
  readonly app: BrowserApplication;
  readonly instanceLock: FileInstanceLock;

  readonly clipboard = {
    writeText: async (text: string) => this.#companion().writeText(text),
    readText: async () => this.#companion().readText(),
  };

  readonly pages = {
    fromId: (id: number): Page | undefined => this.#pages.get(id),
  };

  readonly windows = {
    areFramed: true,
    create: (options: WindowOptions): AppWindow => this.#createWindow(options),
    getAllWindows: (): AppWindow[] => (this.#openWindow ? [this.#openWindow] : []),
  };

  readonly #folder: string;
  readonly #argv: string[];
  /** With a certificate that nobody has, no other program can speak for this address. */
  readonly #files = new LocalFiles('https://application.localhost');
  readonly #silence: SilentPort;
  readonly #lastLook: LastLook;
  readonly #pages = new Map<number, BrowserPage>();
  readonly #browsers = new Set<BrowserProcess>();
  /** A browser whose window nobody has taken yet. */
  #spare: BrowserProcess | undefined;
  #window: AppWindow | undefined;

  private constructor({ dataFolder, installFolder, argv }: ShellOptions, silence: SilentPort) {
    this.#silence = silence;
    this.#argv = argv;
    this.#folder = dataFolder;
    this.instanceLock = new FileInstanceLock(dataFolder);
    this.#lastLook = new LastLook(join(dataFolder, 'window.json'));
    const { themeSource, isSystemDark } = this.#lastLook.look;
    this.theme = new BrowserTheme(themeSource, isSystemDark, () => this.#applyTheme());
    this.app = new BrowserApplication({
      installFolder,
      windows: () => this.windows.getAllWindows(),
      start: () => this.#start(),
      stop: () => this.closeBrowser(),
      showAbout: message => {
        this.dialogs.showMessageBox(undefined, { title: this.app.name, message }).catch(logUnlessEnded);
      },
    });
  }

  /** All that takes time is done here: the browser has to be on its way before the application's code is loaded. */
  static async open(options: ShellOptions): Promise<BrowserShell> {
    return new BrowserShell(options, await SilentPort.open());
  }

  createNotification(options: DesktopNotificationOptions): BrowserNotification {
    return new BrowserNotification(this.#openWindow?.companion, options);
  }

  get #openWindow(): AppWindow | undefined {
    return this.#window?.isDestroyed() ? undefined : this.#window;
  }

  #companion(): Companion {
    const companion = this.#openWindow?.companion;
    if (!companion) throw new Error('The clipboard can only be reached while the window is open');
    return companion;
  }

  #applyTheme(): void {
    this.#eachPage(page => page.updateTheme());
    if (this.theme.pageScheme !== '') return;
    this.#openWindow?.webContents
      .run(prefersDark)
      .then(isDark => this.theme.setSystemDark(isDark), logUnlessEnded);
  }

  #eachPage(change: (page: BrowserPage) => void): void {
    for (const page of this.#pages.values()) change(page);
  }

  /** Starts the browser; one that fails at once is replaced. */
  async #start(): Promise<void> {
    const failures = new RecentFailures(3);
    for (;;) {
      const browser = await this.#startBrowser(this.#lastLook.look.bounds);
      this.#spare = browser;
      browser.page.once('detached', () => {
        this.#spare = undefined;
      });
      try {
        return await this.#learnFrom(browser);
      } catch (error: unknown) {
        failures.add();
        if (!failures.areTooMany) continue;
        const reason = 'The browser has failed several times in a row before it could show a page';
        throw new Error(reason, { cause: error });
      }
    }
  }

  /** The empty page tells what the application asks before it makes its window. */
  async #learnFrom(browser: BrowserProcess): Promise<void> {
    const [{ screenInfos }] = await Promise.all([
      browser.page.send('Emulation.getScreenInfos'),
      // The page may just be changing; what was known of the system at the last end then goes on to count.
      browser.page
        .send('Runtime.evaluate', { expression: `(${prefersDark})()` })
        .then(({ result }) => this.theme.setSystemDark(result.value === true), logUnlessEnded),
    ]);
    this.displays.displays = screenInfos.map(screen => ({
      bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
      workArea: {
        x: screen.availLeft,
        y: screen.availTop,
        width: screen.availWidth,
        height: screen.availHeight,
      },
    }));
    // Where the pointer is, no browser tells; most often it is on the first display.
    const [first] = this.displays.displays;
    if (first) this.displays.cursor = { x: first.bounds.x, y: first.bounds.y };
  }

  async #startBrowser(bounds: Rectangle | undefined): Promise<BrowserProcess> {
    const path = findBrowser();
    if (!path) throw new Error('No browser is installed: Chromium, Chrome or Edge has to show the window');
    const hasDisplay =
      process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
    if (!hasDisplay) console.log('There is no display: the window is drawn off-screen.');
    const port = this.#argv.map(argument => DEBUGGING_PORT.exec(argument)?.[1]).find(Boolean);
    const { forcedScheme } = this.theme;
    const browser = await BrowserProcess.start(
      path,
      browserArguments({
        address: `${this.#files.origin}:${this.#silence.port}`,
        bounds,
        isDark: forcedScheme === 'dark',
        hasDisplay,
        isRoot: process.getuid?.() === 0,
        switches: new Map([
          ...this.app.switches,
          ...(port ? [['remote-debugging-port', port] as const] : []),
        ]),
      }),
      getBrowserFolder(path, this.#folder),
      {
        // The window is drawn in the colours of the desktop's toolkit before any page is.
        ...(forcedScheme && { GTK_THEME: forcedScheme === 'dark' ? 'Adwaita:dark' : 'Adwaita' }),
        ...(hasNoLocale() && { LC_ALL: 'C.UTF-8' }),
      },
    );
    this.#browsers.add(browser);
    void browser.ended.then(() => this.#browsers.delete(browser));
    return browser;
  }

  /** Resolves when the browser has written what it keeps, and has ended. */
  async closeBrowser(): Promise<void> {
    const { themeSource, isSystemDark } = this.theme;
    const bounds = this.#window?.getNormalBounds();
    if (bounds) this.#lastLook.save({ bounds, themeSource, isSystemDark });
    await Promise.all(Array.from(this.#browsers, browser => browser.close()));
    this.#silence.close();
  }

  #createWindow(options: WindowOptions): AppWindow {
    if (this.#openWindow) throw new Error('This shell shows one window at a time');
    const takeBrowser = async (bounds: Rectangle) => {
      const browser = this.#spare ?? (await this.#startBrowser(bounds));
      this.#spare = undefined;
      return browser;
    };
    const window = new AppWindow(takeBrowser, this.#pageContext(), options, this.#lastLook.look.bounds);
    this.#window = window;
    window.on('closed', () => this.app.windowClosed());
    return window;
  }

  #pageContext(): PageContext {
    const { messages, menus, theme, app } = this;
    return {
      messages,
      files: this.#files,
      isFlatpak: Boolean(process.env.FLATPAK_ID),
      isMac,
      get shortcuts() {
        return menus.shortcuts;
      },
      get pageScheme() {
        return theme.pageScheme;
      },
      onPageCreated: page => {
        this.#pages.set(page.id, page);
        page.once('destroyed', () => this.#pages.delete(page.id));
        app.emit('web-contents-created', {}, page);
      },
      onShortcut: id => menus.runShortcut(id),
      onDarkChanged: isDark => theme.pageScheme === '' && theme.setSystemDark(isDark),
    };
  }
}

/**
 * Whether names beyond ASCII mean nothing to the browser, which then fails again and again in a folder such as "Zoë", and keeps a
 * report each time. One part of the locale that isn't installed is enough, and only a warning tells of it.
 */
function hasNoLocale(): boolean {
  const { output } = spawnSync('locale', ['charmap'], { encoding: 'utf-8' });
  return output?.join('') !== 'UTF-8\n';
}

function prefersDark(): boolean {
  return matchMedia('(prefers-color-scheme: dark)').matches;
}
