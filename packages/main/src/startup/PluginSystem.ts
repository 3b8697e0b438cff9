import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import { ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { application } from '@velkor-desktop/core-api/bridge/application';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Page } from '@velkor-desktop/shell/Page';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { Window } from '@velkor-desktop/shell/Window';
import { Container } from 'inversify';
import { ExtensionsStopped } from '../application/ExtensionsStopped.ts';
import { raceWithTimeout } from '../async/raceWithTimeout.ts';
import { Certificates } from '../certificates/Certificates.ts';
import { Directories } from '../directories/Directories.ts';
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
import { findMainWindow } from '../window/findMainWindow.ts';
import { MainWindowDeferred } from '../window/MainWindowDeferred.ts';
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
  /** Settles when no other process writes the application's data any more. */
  whenDataFree(): Promise<void>;
}

/** Creates every service in order, answers the page, and starts the extensions. */
export class PluginSystem {
  readonly #options: PluginSystemOptions;
  readonly #container = new Container({ defaultScope: 'Singleton', autobind: true });
  readonly #disposals: (() => Promise<unknown>)[] = [];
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

  /** Announces the settings as soon as they have been read. */
  async initExtensions(onConfigurationReady: EventEmitter<IConfigurationRegistry>): Promise<void> {
    const { shell, host, links, embeddedViews, extensionsStopped } = this.#options;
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

    const send: SendToPage = (channel, ...args) => this.#mainPage?.send(channel, ...args.map(toPageData));
    new ConsoleForwarder({
      console,
      send,
      extensionFolders: () => this.#extensionLoader?.getExtensionFolders() ?? [],
      isQuitting: () => this.#isQuitting,
    }).redirectLogging();

    await this.#options.whenDataFree();
    const page = this.#mainPage;
    if (!page) throw new Error('Unable to find the main window');
    const apiSender = new PageApiSender(page, () => this.#isReady);
    const firstScreen = Promise.withResolvers<void>();
    requests.ipcHandle(application.channel('pageIsListening'), () => {
      apiSender.startListening();
      firstScreen.resolve();
    });

    this.#container.bind(ApiSenderType).toConstantValue(apiSender);
    this.#container.bind(IpcHandleType).toConstantValue(requests.ipcHandle);
    this.#container.bind(OneWayRequestRegistrar).toConstantValue(requests.onOneWayRequest);
    this.#container.bind(ShellType).toConstantValue(shell);
    this.#container.bind(Host).toConstantValue(host);
    this.#container.bind(MainWindowDeferred).toConstantValue({ promise: this.#options.mainWindow });
    this.#container.bind(TrayMenu).toConstantValue(this.#options.trayMenu);
    this.#container.bind(ExternalLinks).toConstantValue(links);
    this.#container.bind(EmbeddedViews).toConstantValue(embeddedViews);
    this.#container.bind(ExtensionsStopped).toConstantValue(extensionsStopped);

    this.#container.bind(ProductConfiguration).toConstantValue(this.#options.product);
    this.#container.bind(Directories).toConstantValue(this.#options.directories);
    this.#container.bind(ExtensionSources).toConstantValue(this.#options.extensions);
    bindServices(this.#container, host);

    const startup: Startup = {
      container: this.#container,
      requests,
      streams: new PageStreams(requests, send),
      onConfigurationReady,
      applicationMenu: this.#options.applicationMenu,
      notifications: [],
      onQuit: dispose => this.#disposals.unshift(dispose),
    };
    for (const step of startupSteps) {
      await step(startup);
      // The window is being opened meanwhile, and its page may need its files from this process.
      await nextTurn();
    }

    this.markAsReady();
    apiSender.send('starting-extensions', String(this.#isReady));
    console.log('System ready. Loading extensions...');
    this.#extensionLoader = this.#container.get(ExtensionLoader);
    try {
      // Extensions may connect to an organisation's servers at once; the page needn't wait for that.
      await this.#container.get(Certificates).init();
      // Their code takes this process a while, in which the page would get neither its files nor its colours.
      await Promise.race([firstScreen.promise, sleep(FIRST_SCREEN_PATIENCE)]);
      await this.#extensionLoader.start();
      console.log('PluginSystem: initialization done.');
    } finally {
      // Also after a failed start: the page must not wait for ever.
      apiSender.send('extensions-started');
      this.markAsExtensionsStarted();
    }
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
    for (const dispose of this.#disposals.splice(0)) {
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
