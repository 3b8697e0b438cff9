import { setImmediate as nextTurn } from 'node:timers/promises';
import { failureOf } from '@velkor-desktop/core-api/bridge/envelope';
import { navigationBar } from '@velkor-desktop/core-api/bridge/navigationBar';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { NavigationItemState } from '@velkor-desktop/core-api/navigation-item-state';
import { RecentFailures } from '@velkor-desktop/shell/RecentFailures';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { Rectangle, Window, WindowOptions } from '@velkor-desktop/shell/Window';
import type { Host } from '../host/Host.ts';
import { isLinux, isMac } from '../host/platform.ts';
import type { ApplicationFiles } from './ApplicationFiles.ts';
import { DevelopmentModeTracker } from './DevelopmentModeTracker.ts';
import type { ExtensionsStopped } from './ExtensionsStopped.ts';
import { findMainWindow } from './findMainWindow.ts';
import { fitInto } from './fitInto.ts';
import { isWaylandSession } from './isWaylandSession.ts';
import { NavbarContextMenu } from './NavbarContextMenu.ts';
import { PageContextMenu } from './PageContextMenu.ts';
import type { WindowHandler } from './WindowHandler.ts';

const WIDTH = 1050;
const HEIGHT = 700;
const DARK_BACKGROUND = '#18181b';
const LIGHT_BACKGROUND = '#ffffff';

interface MainWindowOptions {
  shell: Shell;
  host: Host;
  files: ApplicationFiles;
  /** The process's arguments. */
  argv: readonly string[];
  extensionsStopped: ExtensionsStopped;
  /** Without a tray icon nothing could bring a hidden window back. */
  hasTrayIcon: () => boolean;
  /** The page crashes again and again, so the application has to end. */
  onLost: (reason: string) => void;
}

/** The application's one window: makes it, shows it, and rules what closing it does. */
export class MainWindow {
  readonly #options: MainWindowOptions;
  #configurationRegistry: IConfigurationRegistry | undefined;
  #windowHandler: WindowHandler | undefined;
  #navbarMenu: NavbarContextMenu | undefined;
  #navigationItems: NavigationItemState[] = [];
  #loginRulePending = false;
  #developmentMode = false;
  /** The next close is for an update: the application must end, whatever the settings say. */
  #quittingForUpdate = false;
  /** Until the window has quite left it, which takes a moment on a Mac. */
  #isFullScreen = false;
  #hidesAfterFullScreen = false;
  readonly #crashes = new RecentFailures(3);

  constructor(options: MainWindowOptions) {
    this.#options = options;
    const { app } = options.shell;
    options.shell.messages.handle(navigationBar.channel('sendNavigationItems'), ({ sender }, items) => {
      if (sender === this.#current?.webContents && Array.isArray(items)) this.#navigationItems = items;
    });
    options.shell.updateNotices?.on('before-quit-for-update', () => {
      this.#quittingForUpdate = true;
    });
    // Some shells open their window before it is made here.
    app.commandLine.appendSwitch('window-size', `${WIDTH},${HEIGHT}`);
    app.on('before-quit', () => {
      if (options.extensionsStopped.val) this.#current?.destroy();
    });
  }

  /** The window, made if there is none; resolves when its page has loaded. */
  async getOrCreate(): Promise<Window> {
    return this.#current ?? this.#createMainWindow();
  }

  /** Closed, but still to be seen. */
  get isAboutToHide(): boolean {
    return this.#hidesAfterFullScreen;
  }

  /** Brings the window to the front, with the icon in the Dock that a closed one doesn't have. */
  restore(): void {
    const window = this.#current;
    if (!window) return;
    this.#hidesAfterFullScreen = false;
    if (window.isMinimized()) window.restore();
    window.show();
    const { dock } = this.#options.shell.app;
    if (dock && !dock.isVisible()) {
      dock.show().catch((error: unknown) => console.error('Error while showing dock', error));
    }
    window.focus();
  }

  /** Brings the window back, of which only the tray icon may be left. */
  showMainWindow(): void {
    this.restore();
    this.#current?.moveTop();
  }

  /** From now on the user's settings rule the window. */
  setConfigurationRegistry(registry: IConfigurationRegistry): void {
    this.#configurationRegistry = registry;
    this.#navbarMenu = new NavbarContextMenu(registry, () => this.#navigationItems);
    if (this.#loginRulePending) {
      this.#loginRulePending = false;
      this.#applyLoginRule();
    }
    const tracker = new DevelopmentModeTracker(registry);
    tracker.onDidChangeDevelopmentMode(enabled => {
      this.#developmentMode = enabled;
    });
    tracker.init();
  }

  /** Puts the window where it was last time; from now on its moves are kept. */
  setWindowHandler(handler: WindowHandler): void {
    this.#windowHandler = handler;
    handler.restore(this.#defaultBounds());
  }

  get #current(): Window | undefined {
    return findMainWindow(this.#options.shell);
  }

  async #createMainWindow(): Promise<Window> {
    const { shell, host, files } = this.#options;
    const window = shell.windows.create({
      width: WIDTH,
      height: HEIGHT,
      minWidth: 640,
      minHeight: 600,
      show: false,
      autoHideMenuBar: true,
      backgroundColor: shell.theme.shouldUseDarkColors ? DARK_BACKGROUND : LIGHT_BACKGROUND,
      ...frameless(host),
      webPreferences: { preload: files.bridge, webSecurity: true, webviewTag: true },
    });
    window.setBounds(this.#defaultBounds());

    // On Linux the window's own notice can come before the page has anything to show.
    if (isLinux(host)) window.webContents.once('did-finish-load', () => this.#showFirst(window));
    else window.once('ready-to-show', () => this.#showFirst(window));

    window.on('resize', () => this.#windowHandler?.savePositionAndSize());
    window.on('move', () => this.#windowHandler?.savePositionAndSize());
    window.on('close', event => {
      // The quit closes it, once its page has handed over what was typed last.
      event.preventDefault();
      if (this.#quittingForUpdate || this.#closingQuits()) {
        console.log('Quitting with the window');
        shell.app.quit();
      } else {
        this.#hide(window);
      }
    });
    window.on('enter-full-screen', () => {
      this.#isFullScreen = true;
    });
    window.on('leave-full-screen', () => {
      this.#isFullScreen = false;
      if (this.#hidesAfterFullScreen) this.#hide(window);
    });
    new PageContextMenu(
      shell.menus,
      window,
      () => this.#developmentMode,
      click => this.#navbarMenu?.buildNavigationMenu(click) ?? [],
    ).install();

    await this.#openPage(window);
    return window;
  }

  /** Resolves when the page has loaded. One that crashes, then or later, is opened again, but not for ever. */
  async #openPage(window: Window): Promise<void> {
    const { promise: crash, reject } = Promise.withResolvers<never>();
    window.webContents.once('render-process-gone', () => reject(new Error("The window's page has crashed")));
    try {
      await Promise.race([window.loadFile(this.#options.files.page), crash]);
    } catch (error: unknown) {
      await this.#openPageAgain(window, error);
      return;
    }
    crash
      .catch((error: unknown) => this.#openPageAgain(window, error))
      .catch((error: unknown) => {
        if (window.isDestroyed()) return;
        const { shell, onLost } = this.#options;
        const reason = `Its window has failed several times in a row: ${failureOf(error).message}`;
        shell.dialogs.showErrorBox(`${shell.app.name} has to end`, reason);
        onLost(reason);
      });
  }

  async #openPageAgain(window: Window, reason: unknown): Promise<void> {
    this.#crashes.add();
    // The shell is still telling of the crash.
    await nextTurn();
    if (window.isDestroyed() || this.#crashes.areTooMany) throw reason;
    console.error('The page of the window is opened again', reason);
    await this.#openPage(window);
  }

  #showFirst(window: Window): void {
    const { shell, host, argv } = this.#options;
    if (argv.join(',').includes('--minimize')) {
      shell.app.dock?.hide();
    } else if (isMac(host) && shell.app.getLoginItemSettings?.().wasOpenedAtLogin) {
      if (this.#configurationRegistry) this.#applyLoginRule();
      else this.#loginRulePending = true;
    } else {
      window.show();
    }
  }

  /** Hidden in full screen, a window of a Mac would leave that screen behind, all black. */
  #hide(window: Window): void {
    const { shell, host } = this.#options;
    this.#hidesAfterFullScreen = isMac(host) && this.#isFullScreen;
    if (this.#hidesAfterFullScreen) {
      window.setFullScreen(false);
    } else {
      window.hide();
      shell.app.dock?.hide();
    }
  }

  #applyLoginRule(): void {
    if (this.#configurationRegistry?.getConfiguration('preferences').get('login.minimize')) {
      this.#options.shell.app.dock?.hide();
    } else {
      this.#current?.show();
    }
  }

  #closingQuits(): boolean {
    const { host, hasTrayIcon } = this.#options;
    const preferences = this.#configurationRegistry?.getConfiguration('preferences');
    if (!preferences) return isLinux(host);
    return (
      preferences.get('ExitOnClose') === true || preferences.get('ShowTrayIcon') === false || !hasTrayIcon()
    );
  }

  #defaultBounds(): Rectangle {
    const { displays } = this.#options.shell;
    const { workArea } = displays.getDisplayNearestPoint(displays.getCursorScreenPoint());
    return fitInto(workArea, {
      x: Math.round(workArea.x + (workArea.width - WIDTH) / 2),
      y: Math.round(workArea.y + (workArea.height - HEIGHT) / 2),
      width: WIDTH,
      height: HEIGHT,
    });
  }
}

/** The page draws the title bar. */
function frameless(host: Host): WindowOptions {
  if (isLinux(host) && !isWaylandSession(host)) return { frame: false };
  return { titleBarStyle: 'hidden', ...(isMac(host) && { trafficLightPosition: { x: 20, y: 13 } }) };
}
