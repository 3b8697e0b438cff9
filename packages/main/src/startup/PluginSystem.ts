import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { application } from '@velkor-desktop/core-api/bridge/application';
import { windowStorage } from '@velkor-desktop/core-api/bridge/windowStorage';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import type { NotificationCardOptions } from '@velkor-desktop/core-api/notification';
import type { Page } from '@velkor-desktop/shell/Page';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { Window } from '@velkor-desktop/shell/Window';
import { Container, type Newable } from 'inversify';
import { raceWithTimeout } from '../async/raceWithTimeout.ts';
import { Directories } from '../directories/Directories.ts';
import { refuseExits } from '../errors/refuseExits.ts';
import { FeaturedExtensions } from '../extensions/catalog/FeaturedExtensions.ts';
import { ExtensionSources } from '../extensions/discovery/ExtensionSources.ts';
import { ExtensionLoader } from '../extensions/ExtensionLoader.ts';
import { ExtensionsUpdater } from '../extensions/installation/ExtensionsUpdater.ts';
import { Host } from '../host/Host.ts';
import { ShellType } from '../host/ShellType.ts';
import { ConsoleForwarder } from '../ipc/ConsoleForwarder.ts';
import { IpcHandleType } from '../ipc/IpcHandle.ts';
import { OneWayRequestRegistrar } from '../ipc/OneWayRequestRegistrar.ts';
import { PageApiSender } from '../ipc/PageApiSender.ts';
import { PageRequests } from '../ipc/PageRequests.ts';
import { PageStreams } from '../ipc/PageStreams.ts';
import type { SendToPage } from '../ipc/SendToPage.ts';
import { toPageData } from '../ipc/toPageData.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { AutostartEngine } from '../providers/AutostartEngine.ts';
import { TrayMenu } from '../tray/TrayMenu.ts';
import { EmbeddedViews } from '../window/EmbeddedViews.ts';
import { ExtensionsStopped } from '../window/ExtensionsStopped.ts';
import { findMainWindow } from '../window/findMainWindow.ts';
import { MainWindowDeferred } from '../window/MainWindowDeferred.ts';
import { WindowStorage } from '../window/WindowStorage.ts';
import { bindServices } from './bindServices.ts';
import type { Startup } from './StartupStep.ts';
import { startupSteps } from './startupSteps.ts';

/** One service that never stops must not keep the application from quitting. */
const DISPOSAL_TIMEOUT = 15_000;

/** The extensions start soon, also when the page can't be shown. */
const FIRST_SCREEN_PATIENCE = 1000;

interface PluginSystemOptions {
  shell: Shell;
  host: Host;
  product: ProductConfiguration;
  directories: Directories;
  extensions: ExtensionSources;
  links: ExternalLinks;
  embeddedViews: EmbeddedViews;
  extensionsStopped: ExtensionsStopped;
  /** Settles when the main window exists and has loaded its page. */
  mainWindow: Promise<Window>;
  /** Settles when the application menu has all its entries. */
  applicationMenu: Promise<void>;
  trayMenu: TrayMenu;
  /** Why the application had to end last time, if it had to. */
  lastWords: string | undefined;
  /** Settles when no other process writes the application's data any more. */
  whenDataFree(): Promise<void>;
}

/** Creates every service in order, answers the page, and starts the extensions. */
export class PluginSystem {
  readonly #options: PluginSystemOptions;
  readonly #container = new Container({ defaultScope: 'Singleton', autobind: true });
  /** The last registered comes first; at the end, every service gives back what it still has. */
  readonly #disposals: (() => Promise<unknown>)[] = [async () => this.#container.unbindAll()];
  #extensionLoader: ExtensionLoader | undefined;
  #isReady = false;
  #isExtensionsStarted = false;
  #isQuitting = false;

  constructor(options: PluginSystemOptions) {
    this.#options = options;
    options.shell.app.on('before-quit', () => {
      this.#isQuitting = true;
    });
  }

  /** Hands over the settings as soon as they have been read. Ends early when the application is asked to quit meanwhile. */
  async initExtensions(onConfigurationReady: Startup['onConfigurationReady']): Promise<void> {
    const { shell, product, embeddedViews, applicationMenu, lastWords, whenDataFree } = this.#options;
    const requests = new PageRequests(
      shell.messages,
      (sender, channel, args) => sender === this.#mainPage || embeddedViews.mayRequest(sender, channel, args),
    );
    // First of all, since the page asks as soon as it has loaded.
    requests.ipcHandle(application.channel('extensionSystemIsReady'), () => this.#isReady);
    requests.ipcHandle(
      application.channel('extensionSystemIsExtensionsStarted'),
      () => this.#isExtensionsStarted,
    );
    const storage = new WindowStorage();
    requests.answer(windowStorage, storage);

    const send: SendToPage = (channel, ...args) => this.#mainPage?.send(channel, ...args.map(toPageData));
    new ConsoleForwarder({
      console,
      send,
      extensionFolders: () => this.#extensionLoader?.getExtensionFolders() ?? [],
      isQuitting: () => this.#isQuitting,
    }).redirectLogging();

    await whenDataFree();
    const page = this.#mainPage;
    if (!page) throw new Error('Unable to find the main window');
    page.on('render-process-gone', () => storage.noteCrash());
    const apiSender = new PageApiSender(page, () => this.#isReady);
    const firstScreen = Promise.withResolvers<void>();
    requests.ipcHandle(application.channel('pageIsListening'), () => {
      apiSender.startListening();
      firstScreen.resolve();
    });

    this.#bind(apiSender, requests);
    await this.#createServices({
      container: this.#container,
      requests,
      streams: new PageStreams(requests, send),
      onConfigurationReady,
      applicationMenu,
      notifications: lastWords ? [describeLastEnd(product.name, lastWords)] : [],
      onQuit: dispose => this.#disposals.unshift(dispose),
    });
    if (!this.#isQuitting) await this.#startExtensions(apiSender, firstScreen.promise);
  }

  /** What services need that the application had before them. */
  #bind(apiSender: ApiSender, requests: PageRequests): void {
    const options = this.#options;
    const constants = new Map<symbol | Newable<unknown>, unknown>([
      [ApiSenderType, apiSender],
      [IpcHandleType, requests.ipcHandle],
      [OneWayRequestRegistrar, requests.onOneWayRequest],
      [ShellType, options.shell],
      [Host, options.host],
      [MainWindowDeferred, { promise: options.mainWindow }],
      [TrayMenu, options.trayMenu],
      [ExternalLinks, options.links],
      [EmbeddedViews, options.embeddedViews],
      [ExtensionsStopped, options.extensionsStopped],
      [ProductConfiguration, options.product],
      [Directories, options.directories],
      [ExtensionSources, options.extensions],
    ]);
    for (const [name, value] of constants) this.#container.bind(name).toConstantValue(value);
    bindServices(this.#container, options.host);
  }

  async #createServices(startup: Startup): Promise<void> {
    for (const step of startupSteps) {
      if (this.#isQuitting) return;
      await step(startup);
      // The window is being opened meanwhile, and its page may need its files from this process.
      await nextTurn();
    }
  }

  async #startExtensions(apiSender: ApiSender, firstScreen: Promise<void>): Promise<void> {
    const refusal = refuseExits(process);
    // Last of all: one that took too long to stop goes on, and could cut off what is still being written.
    this.#disposals.push(async () => refusal.dispose());
    this.markAsReady();
    apiSender.send('starting-extensions', String(this.#isReady));
    console.log('System ready. Loading extensions...');
    this.#extensionLoader = this.#container.get(ExtensionLoader);
    try {
      // Their code takes this process a while, in which the page would get neither its files nor its colours.
      await Promise.race([firstScreen, sleep(FIRST_SCREEN_PATIENCE)]);
      await this.#extensionLoader.start();
      console.log('PluginSystem: initialization done.');
    } finally {
      // Also after a failed start: the page must not wait for ever.
      apiSender.send('extensions-started');
      this.markAsExtensionsStarted();
    }
    if (this.#isQuitting) return;
    this.#container.get(AutostartEngine).start();
    apiSender.send('explore-features-loaded');
    this.#container
      .get(FeaturedExtensions)
      .init()
      .catch((error: unknown) => console.error('Unable to initialized the featured extensions', error));
    void this.#container.get(ExtensionsUpdater).start();
  }

  markAsReady(): void {
    this.#isReady = true;
  }

  markAsExtensionsStarted(): void {
    this.#isExtensionsStarted = true;
  }

  /** Stops what was started, the last first: the extensions, then the services that still have something to write. */
  async asyncDispose(): Promise<void> {
    // The last step of a start that is broken off may still add its own.
    for (let dispose = this.#disposals.shift(); dispose; dispose = this.#disposals.shift()) {
      try {
        await raceWithTimeout(dispose(), DISPOSAL_TIMEOUT);
      } catch (error: unknown) {
        console.error('Error stopping the application', error);
      }
    }
  }

  get #mainPage(): Page | undefined {
    const page = findMainWindow(this.#options.shell)?.webContents;
    return page?.isDestroyed() ? undefined : page;
  }
}

function describeLastEnd(applicationName: string, reason: string): NotificationCardOptions {
  return {
    extensionId: 'core',
    title: `${applicationName} had to end`,
    body: escapeMarkdown(reason),
    type: 'error',
    highlight: true,
  };
}
