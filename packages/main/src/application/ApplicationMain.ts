/*
 * Carries the application from its start to its exit. The constructor wires the parts, then main
 * runs init, which claims the single instance, registers the event handlers and leaves #start
 * running. From there the window and the services come up side by side; whichever needs the other
 * waits on a promise for the main window or the application menu. Once the instance is claimed,
 * quit requests and fatal errors lead to #stop, which takes things down in a fixed order. The flag
 * in #extensionsStopped, shared with the main window and the plugin system, is set last and lets
 * the final quit through.
 */
import { join } from 'node:path';
import { failureOf } from '@velkor-desktop/core-api/bridge/envelope';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { FileLock } from '@velkor-desktop/shell/FileLock';
import type { Cancellable } from '@velkor-desktop/shell/Notices';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { Window } from '@velkor-desktop/shell/Window';
import type { Directories } from '../directories/Directories.ts';
import type { ExtensionSources } from '../extensions/discovery/ExtensionSources.ts';
import type { Host } from '../host/Host.ts';
import { isLinux, isMac, isWindows } from '../host/platform.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { ProtocolLauncher } from '../links/ProtocolLauncher.ts';
import { ProtocolRegistrationPlugin } from '../links/ProtocolRegistrationPlugin.ts';
import { SecurityRestrictions } from '../links/SecurityRestrictions.ts';
import { StartOnLogin } from '../login/StartOnLogin.ts';
import { ApplicationMenuBuilder } from '../menus/ApplicationMenuBuilder.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';
import type { PluginSystem } from '../startup/PluginSystem.ts';
import { AnimatedTray } from '../tray/AnimatedTray.ts';
import { readShowTrayIcon } from '../tray/readShowTrayIcon.ts';
import { TrayMenu } from '../tray/TrayMenu.ts';
import type { ApplicationFiles } from '../window/ApplicationFiles.ts';
import type { AppPlugin } from '../window/AppPlugin.ts';
import { announceClosing } from '../window/announceClosing.ts';
import { EmbeddedViews } from '../window/EmbeddedViews.ts';
import type { ExtensionsStopped } from '../window/ExtensionsStopped.ts';
import { findMainWindow } from '../window/findMainWindow.ts';
import { MainWindow } from '../window/MainWindow.ts';
import { WindowHandler } from '../window/WindowHandler.ts';
import { WindowPlugin } from '../window/WindowPlugin.ts';
import { ZoomLevelHandler } from '../window/ZoomLevelHandler.ts';
import { LastWords } from './LastWords.ts';

/** More than all services together may take to stop. */
const LONGEST_END = 60_000;

interface ApplicationMainOptions {
  shell: Shell;
  host: Host;
  product: ProductConfiguration;
  directories: Directories;
  files: ApplicationFiles;
  extensions: ExtensionSources;
  /** The process's arguments. */
  argv: readonly string[];
}

interface StartOptions {
  /** The arguments without the executable and the script. */
  argv: string[];
}

/** The application as a whole: one instance, its window, its services, and an end that loses nothing. */
export class ApplicationMain {
  readonly #options: ApplicationMainOptions;
  /**
   * The WindowPlugin gets the resolve function, while the protocol launcher, the plugin system and
   * #onConfigurationReady wait on the promise. Nothing here rejects it, so without a window they
   * simply keep waiting.
   */
  readonly #mainWindowDeferred = Promise.withResolvers<Window>();
  /**
   * An object and not a plain boolean, so that those who were handed it earlier see the change
   * that #stop makes.
   */
  readonly #extensionsStopped: ExtensionsStopped = { val: false };
  readonly #links: ExternalLinks;
  readonly #embeddedViews: EmbeddedViews;
  readonly #mainWindow: MainWindow;
  readonly #plugins: readonly AppPlugin[];
  readonly #protocolLauncher: ProtocolLauncher;
  /** Settles when the application menu has all its entries. */
  readonly #applicationMenu = Promise.withResolvers<void>();
  /**
   * Stays undefined when the shell can't create trays, when the setting turns the icon off, or
   * when creating it throws. The uses below therefore have to allow for its absence.
   */
  #animatedTray: AnimatedTray | undefined;
  /** Held while this process may write the application's data. */
  readonly #dataLock: FileLock;
  readonly #lastWords: LastWords;
  /**
   * Read at the very end of #stop, where it decides between exit code 1 and an ordinary quit.
   */
  #hasFailed = false;
  #pluginSystem: PluginSystem | undefined;
  #windowHandler: WindowHandler | undefined;
  /**
   * Goes from false to true once and is not reset. Code that continues after an await checks it,
   * so that nothing new is started in an application that is already ending.
   */
  #isStopping = false;

  /** Settles when the extensions have been started, or the start has failed. */
  started: Promise<void> = Promise.resolve();

  constructor(options: ApplicationMainOptions) {
    const { shell, host, files } = options;
    this.#options = options;
    shell.app.name = options.product.name;
    this.#links = new ExternalLinks(shell);
    this.#embeddedViews = new EmbeddedViews({
      webview: files.bridgeWebview,
      'docker-extension': files.bridgeDockerExtension,
    });
    this.#mainWindow = new MainWindow({
      shell,
      host,
      files,
      argv: options.argv,
      extensionsStopped: this.#extensionsStopped,
      // A function, because the tray icon is created long after this object. A value taken here
      // would say that there is none.
      hasTrayIcon: () => this.#animatedTray !== undefined,
      onLost: reason => this.#endFor(reason),
    });
    this.#lastWords = new LastWords(options.directories.getDataDirectory());
    // Separate from the instance lock because the two are released at different times: that one
    // early in #stop, this one after the services have been disposed of. It is taken in #takeData,
    // not here.
    this.#dataLock = new FileLock(join(options.directories.getDataDirectory(), 'lock', 'data.lock'));
    const { urlProtocol } = options.product;
    this.#protocolLauncher = new ProtocolLauncher(urlProtocol, host, this.#mainWindowDeferred.promise);
    this.#plugins = [
      new ProtocolRegistrationPlugin(shell.app, host, urlProtocol),
      new WindowPlugin(shell.app, host, this.#mainWindow, this.#mainWindowDeferred.resolve),
    ];
  }

  /**
   * Resolves when all is done that must be done before the shell is ready. It doesn't wait for the shell, which may become
   * ready only when whoever started the application has done waiting.
   */
  async main(): Promise<void> {
    // Catches what fails up to the end of init. Later failures reach #giveUp through the catch on
    // the started promise, since nobody awaits that promise here.
    try {
      await this.init({ argv: this.#options.argv.slice(2) });
    } catch (error: unknown) {
      this.#giveUp(error);
    }
  }

  async init(options: StartOptions): Promise<void> {
    const { host, product, shell } = this.#options;
    const { app, instanceLock } = shell;
    for (const plugin of this.#plugins) plugin.onBeforeReady?.();
    // At once, since the link that starts the application comes before it is ready.
    app.on('open-url', (event, url) => {
      event.preventDefault();
      void this.#protocolLauncher.handleOpenUrl(url);
    });

    // A start that loses passes its arguments on with the request and ends here. The quit handlers
    // are registered further down, so nothing holds this process back, and started keeps its
    // initial, already resolved promise.
    if (!(await instanceLock.request(options))) {
      console.warn(`An instance of ${product.name} is already running. Stopping`);
      app.quit();
      app.exit(0);
      return;
    }

    new SecurityRestrictions(shell, this.#links, this.#embeddedViews).init();
    app.disableHardwareAcceleration();
    if (isWindows(host)) {
      app.setAppUserModelId(product.appId);
      shell.createStartMenuEntry?.(product.appId);
    }
    if (isLinux(host)) app.commandLine.appendSwitch('gtk-version', '3');

    // A link can also arrive as an argument. The first start and a second instance go through the
    // same method, so both are treated alike.
    this.#protocolLauncher.handleAdditionalProtocolLauncherArgs(options.argv);
    instanceLock.on('second-instance', start => this.onSecondInstance(start));
    app.on('window-all-closed', () => this.onWindowAllClosed());
    app.on('before-quit', event => this.onBeforeQuit(event));
    app.on('will-quit', () => this.onWillQuit());

    // Not awaited, so that main can resolve before the shell is ready. The catch turns a rejection
    // into an orderly end.
    this.started = this.#start().catch((error: unknown) => this.#giveUp(error));
  }

  async #start(): Promise<void> {
    // The module is loaded here to make use of the time the shell needs. Its value is dropped,
    // since startPluginSystem imports it again and gets the same module from the cache.
    await Promise.all([this.#options.shell.app.whenReady(), loadServices()]);
    if (this.#isStopping) return;
    // Deliberately not awaited yet: the window opens while the services start. The promise is kept
    // because a failure of the services is shown after the plugins are ready.
    const pluginsReady = this.whenReady();
    const pluginSystemStarted = this.startPluginSystem().catch(async (error: unknown) => {
      if (this.#isStopping) return;
      // The application stays open after this failure, so that the user can read about it. The
      // flag makes the later quit end with exit code 1.
      this.#hasFailed = true;
      console.error('Failed to start app:', error);
      await pluginsReady;
      this.#showFailure(error);
    });
    await Promise.all([pluginsReady, pluginSystemStarted]);
  }

  /** There is no window that could tell the user more, or that the user could close. */
  #giveUp(error: unknown): void {
    // An error that arrives while the application is stopping is dropped: it is neither logged nor
    // left for the next start.
    if (this.#isStopping) return;
    console.error(`failed to init ${this.#options.product.name}`, error);
    this.#endFor(failureOf(error).message);
  }

  #endFor(reason: string): void {
    // Must come before #stop, which reads the flag after its awaits. The reason is written
    // synchronously, so it is on disk before anything is taken down.
    this.#hasFailed = true;
    this.#lastWords.write(reason);
    void this.#stop();
  }

  /** The window itself would only say, for ever, that the application is starting. */
  #showFailure(error: unknown): void {
    const { product, shell } = this.#options;
    shell.dialogs.showErrorBox(`${product.name} did not start`, failureOf(error).message);
  }

  async whenReady(): Promise<void> {
    // The plugins get ready concurrently, so none may rely on another one's onReady being done.
    // The first rejection rejects the whole.
    await Promise.all(this.#plugins.map(plugin => plugin.onReady()));
  }

  async startPluginSystem(): Promise<void> {
    const [{ PluginSystem }, trayMenu] = await Promise.all([loadServices(), this.#createTrayMenu()]);
    // A quit may have come during the wait. By then #stop has found no plugin system to dispose
    // of, so none may be created any more.
    if (this.#isStopping) return;
    // Assigned before initExtensions runs, so that a quit in the middle of starting still disposes
    // of it. The window and the menu are passed as promises because neither need exist yet.
    this.#pluginSystem = new PluginSystem({
      ...this.#options,
      links: this.#links,
      embeddedViews: this.#embeddedViews,
      extensionsStopped: this.#extensionsStopped,
      mainWindow: this.#mainWindowDeferred.promise,
      applicationMenu: this.#applicationMenu.promise,
      trayMenu,
      lastWords: this.#lastWords.take(),
      whenDataFree: () => this.#takeData(),
    });
    // The callback doesn't return its promise, since that one waits for the main window and must
    // not hold up the extensions.
    await this.#pluginSystem.initExtensions(registry => void this.#onConfigurationReady(registry));
  }

  async #createTrayMenu(): Promise<TrayMenu> {
    const { shell, host, directories } = this.#options;
    // Read from the configuration directory, as the registry doesn't exist until the plugin system
    // hands it over. Without createTray the setting isn't read at all.
    if (shell.createTray && (await readShowTrayIcon(directories.getConfigurationDirectory()))) {
      try {
        this.#animatedTray = AnimatedTray.create(shell, host);
      } catch (error: unknown) {
        // An icon that can't be shown is no reason to fail: the menu below is then built without
        // one.
        console.error('Unable to show the tray icon', error);
      }
    }
    const showMainWindow = () => this.#mainWindow.showMainWindow();
    if (isWindows(host)) this.#animatedTray?.tray.on('click', showMainWindow);
    return new TrayMenu(shell.menus, this.#animatedTray, showMainWindow);
  }

  /** The page already says that the application is starting. */
  async #takeData(): Promise<void> {
    // Trying first avoids the message in the usual case. If an earlier process releases the lock
    // after 8 seconds, take succeeds then; after 60 seconds without it, the start fails with the
    // error below.
    if (this.#dataLock.tryTake()) return;
    console.log(`${this.#options.product.name} is still ending. It starts again as soon as that is done.`);
    if (await this.#dataLock.take(LONGEST_END)) return;
    throw new Error(
      'The application was closed before, but its process has not ended. End it, then start again.',
    );
  }

  /** Given what the other start handed over. */
  onSecondInstance(start: unknown): void {
    // The value comes from another process, so its shape is checked and each argument made a
    // string. With anything else the arguments are skipped, but the window is still restored.
    if (typeof start === 'object' && start && 'argv' in start && Array.isArray(start.argv)) {
      this.#protocolLauncher.handleAdditionalProtocolLauncherArgs(start.argv.map(String));
    }
    try {
      this.#mainWindow.restore();
    } catch (error: unknown) {
      console.error('Error restoring window', error);
    }
  }

  onWindowAllClosed(): void {
    if (!isMac(this.#options.host)) this.#options.shell.app.quit();
  }

  /** Holds every request to quit until the extensions have stopped and all settings are written. */
  onBeforeQuit(event: Cancellable): void {
    // The first request is held and begins #stop. Further ones are held too, but #stop returns at
    // once for them. The quit that #stop itself asks for finds the flag true and passes.
    if (this.#extensionsStopped.val) return;
    event.preventDefault();
    if (!this.#isStopping) console.log('Asked to quit');
    void this.#stop();
  }

  onWillQuit(): void {
    this.#animatedTray?.dispose();
  }

  /** The next start needn't wait: its window can open while the extensions of this one stop. */
  async #stop(): Promise<void> {
    // Without its window, the application is asked to quit once more.
    if (this.#isStopping) return;
    // Set before the first await, so that a second call can't run the same steps again.
    this.#isStopping = true;
    for (const plugin of this.#plugins) plugin.dispose();
    const { app, instanceLock, messages } = this.#options.shell;
    // From here on a new start can become the instance. It then waits in #takeData until the data
    // lock is released below.
    instanceLock.release();
    // Must precede destroying the window, whose state is what may still have to be saved.
    this.#windowHandler?.savePending();
    const window = findMainWindow(this.#options.shell);
    if (window) await announceClosing(messages, window.webContents);
    window?.destroy();
    // The data lock may be released only after this, or two processes could write the same data.
    await this.#pluginSystem?.asyncDispose();
    this.#dataLock.release();
    // Must precede the quit, which onBeforeQuit would otherwise hold.
    this.#extensionsStopped.val = true;
    if (this.#hasFailed) app.exit(1);
    else app.quit();
  }

  async #onConfigurationReady(registry: IConfigurationRegistry): Promise<void> {
    const { shell, host, product } = this.#options;
    if (!isMac(host)) {
      this.#animatedTray?.setColor(registry.getConfiguration('preferences').get('TrayIconColor', ''));
    }
    this.#mainWindow.setConfigurationRegistry(registry);
    void new StartOnLogin({ app: shell.app, host, product, configurationRegistry: registry }).configure();
    try {
      // The registry can be ready before the window, so all that needs no window is done above
      // this line.
      const window = await this.#mainWindowDeferred.promise;
      this.#windowHandler = new WindowHandler(registry, window, shell.displays, host);
      this.#windowHandler.init();
      const zoom = new ZoomLevelHandler(window.webContents, registry);
      zoom.init();
      const menu = new ApplicationMenuBuilder(zoom, shell, host).build();
      if (menu) shell.menus.setApplicationMenu(menu);
      // Resolved even where the builder returns no menu, since the plugin system was given this
      // promise.
      this.#applicationMenu.resolve();
      this.#mainWindow.setWindowHandler(this.#windowHandler);
    } catch (error: unknown) {
      console.error('Error initializing window handler', error);
    }
  }
}

/** They are most of the program's code, and load while the shell starts. */
function loadServices(): Promise<typeof import('../startup/PluginSystem.ts')> {
  // The import at the top of the file is for the type alone and is erased, so this call is what
  // loads the module.
  return import('../startup/PluginSystem.ts');
}
