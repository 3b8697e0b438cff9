import { EventEmitter } from 'node:events';
import type { LocalFiles } from '../LocalFiles.ts';
import type { ContextMenuParams, Page, PageEvents } from '../Page.ts';
import type { PageMessageTable } from '../PageMessageTable.ts';
import { PreventableEvent } from '../PreventableEvent.ts';
import type { DevToolsPipe } from './DevToolsPipe.ts';
import { type DevToolsSession, logUnlessEnded, SessionEnded } from './DevToolsSession.ts';
import { EmbeddedViews } from './EmbeddedViews.ts';
import { PageLine } from './PageLine.ts';
import { bridgeScript, pageScript } from './pageScripts.ts';
import { RequestGate } from './RequestGate.ts';
import type { Shortcut } from './watchPage.ts';

/** What all pages of the application share. */
export interface PageContext {
  readonly messages: PageMessageTable;
  readonly files: LocalFiles;
  readonly isFlatpak: boolean;
  readonly isMac: boolean;
  readonly shortcuts: readonly Shortcut[];
  /** The colour scheme that the pages are told, or an empty text. */
  readonly pageScheme: 'light' | 'dark' | '';
  onPageCreated(page: BrowserPage): void;
  onShortcut(id: string): void;
  onDarkChanged(isDark: boolean): void;
}

export interface PageOptions {
  /** The file of the bridge script. */
  preload?: string | undefined;
  showsViews?: boolean;
  host?: BrowserPage;
  /** Sets the page's zoom, where it can have one. */
  zoom?: (factor: number) => void;
}

/**
 * A page of the browser. It stays when the user closes its window: it then has no line to the browser, until the window is
 * opened again.
 */
export class BrowserPage extends EventEmitter<PageEvents> implements Page {
  static #lastId = 0;

  readonly id = ++BrowserPage.#lastId;
  readonly hostWebContents: BrowserPage | null;
  /** The browser refuses every permission by itself, so the handlers are never asked. */
  readonly session: Page['session'] = {
    setPermissionRequestHandler: () => {},
    setPermissionCheckHandler: () => {},
  };
  /** Where the main process has sent the page; other addresses are the page's own wish. */
  requestedUrl = '';

  readonly #context: PageContext;
  readonly #options: PageOptions;
  #pipe: DevToolsPipe | undefined;
  #devTools: DevToolsSession | undefined;
  #targetId = '';
  #line: PageLine | undefined;
  #views: EmbeddedViews | undefined;
  #url = '';
  #isLoading = false;
  #isDestroyed = false;
  #openWindow: Parameters<Page['setWindowOpenHandler']>[0] | undefined;
  #zoomLevel = 0;
  #devToolsPage: BrowserPage | null = null;

  /** What the bridge script and the page's watcher tell, by kind. */
  readonly #receivers: Record<string, (...values: unknown[]) => void> = {
    request: (id, channel, ...args) => void this.#answer(id, String(channel), args),
    message: (channel, ...args) => this.#context.messages.send(this, String(channel), ...args),
    view: (...values) => this.#views?.receive(values),
    'context-menu': params => void (isContextMenu(params) && this.emit('context-menu', {}, params)),
    navigate: url => void this.mayNavigate(String(url)),
    'open-window': url => void this.#openWindow?.({ url: String(url) }),
    shortcut: id => this.#context.onShortcut(String(id)),
    dark: isDark => this.#context.onDarkChanged(isDark === true),
  };

  constructor(context: PageContext, options: PageOptions) {
    super();
    this.#context = context;
    this.#options = options;
    this.hostWebContents = options.host ?? null;
    context.onPageCreated(this);
  }

  /**
   * Gives the page its line to the browser. Only when that is ready may the page be sent to its first document: the browser
   * starts a navigation before it has told the page's process of the scripts.
   */
  async connect(pipe: DevToolsPipe, devTools: DevToolsSession, targetId: string): Promise<void> {
    const { files, isFlatpak, isMac } = this.#context;
    const { preload, showsViews = false, host } = this.#options;
    this.#pipe = pipe;
    this.#devTools = devTools;
    this.#targetId = targetId;
    this.updateTheme();
    const line = new PageLine(devTools, targetId, {
      pageScript,
      bridgeScript: bridgeScript({
        file: preload,
        origin: host ? undefined : URL.parse(this.requestedUrl)?.origin,
        showsViews,
        isFlatpak,
        isMac,
      }),
      onMessage: ([kind, ...values]) => this.#receivers[String(kind)]?.(...values),
      onBridgeStarted: () => this.updateShortcuts(),
    });
    this.#line = line;
    line.install();
    const ready = devTools.send('Page.enable');
    if (showsViews) this.#views = new EmbeddedViews(this, this.#context, pipe, devTools);
    new RequestGate(devTools, {
      files,
      showsViews,
      mayNavigate: (frameId, url) => {
        const page = frameId === targetId ? this : this.#views?.find(frameId);
        if (page) return page.mayNavigate(url);
        // The window's page has no frames but its views, whose pages may have some.
        return !showsViews && !files.isPage(url);
      },
    });

    devTools.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id !== targetId) return;
      this.#url = frame.url + (frame.urlFragment ?? '');
      this.#isLoading = true;
    });
    devTools.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === targetId) this.#url = url;
    });
    // Before its first navigation the page only has the empty document that the window opened with.
    devTools.on('Page.domContentEventFired', () => this.#url && this.emit('dom-ready'));
    devTools.on('Page.loadEventFired', () => {
      this.#isLoading = false;
      if (this.#url) this.emit('did-finish-load');
    });
    devTools.on('Page.windowOpen', ({ url }) => void this.#openWindow?.({ url }));
    devTools.tell('Inspector.enable');
    devTools.on('Inspector.targetCrashed', () => this.#onCrashed());
    devTools.on('detached', () => {
      this.#views?.dispose();
      if (this.#line !== line) return;
      this.#line = undefined;
      this.#url = '';
    });
    await ready;
  }

  /** Whether the page may go where it wants to. */
  mayNavigate(url: string): boolean {
    if (url === withoutHash(this.requestedUrl) || url === withoutHash(this.#url)) return true;
    const event = new PreventableEvent();
    this.emit('will-navigate', event, url);
    return !event.defaultPrevented;
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#views?.dispose();
    this.emit('destroyed');
  }

  getType(): string {
    return this.hostWebContents ? 'webview' : 'window';
  }

  getURL(): string {
    return this.#url;
  }

  isLoading(): boolean {
    return this.#isLoading;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  /** A page whose window is closed misses the message, as it has lost all that it knew. */
  send(channel: string, ...args: unknown[]): void {
    this.#line?.send('message', channel, ...args);
  }

  /** Tells the page's half of an embedded view what happened to it. */
  tellView(key: unknown, event: string, pageId: number): void {
    this.#line?.send('view', key, event, pageId);
  }

  /** Calls a function, given by its text, beside the page's own scripts. */
  async run<Args extends unknown[], Result>(
    call: (...args: Args) => Result,
    ...args: Args
  ): Promise<Awaited<Result>> {
    if (!this.#line) throw new SessionEnded('run');
    return this.#line.run(call, ...args);
  }

  /** Does as if the user had pressed the keys of an editing command. */
  edit(command: string): void {
    this.#devTools?.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
  }

  reload(): void {
    this.#devTools?.tell('Page.reload');
  }

  updateTheme(): void {
    this.#devTools?.tell('Emulation.setEmulatedMedia', {
      features: [{ name: 'prefers-color-scheme', value: this.#context.pageScheme }],
    });
  }

  updateShortcuts(): void {
    const { shortcuts } = this.#context;
    this.#line
      ?.run(list => void Object.assign(globalThis.velkorBridge ?? {}, { shortcuts: list }), shortcuts)
      .catch(() => {});
  }

  getZoomLevel(): number {
    return this.#zoomLevel;
  }

  setZoomLevel(level: number): void {
    this.#zoomLevel = level;
    this.#options.zoom?.(1.2 ** level);
  }

  /** A window that has just been opened has the zoom that the browser remembers. */
  applyZoom(): void {
    this.setZoomLevel(this.#zoomLevel);
  }

  /** The user can zoom by the browser's means, too. */
  onZoomed(factor: number): void {
    const level = Math.log(factor) / Math.log(1.2);
    if (Math.abs(level - this.#zoomLevel) > 0.01) this.#zoomLevel = Number(level.toFixed(2));
  }

  setWindowOpenHandler(handler: Parameters<Page['setWindowOpenHandler']>[0]): void {
    this.#openWindow = handler;
  }

  get devToolsWebContents(): BrowserPage | null {
    return this.#devToolsPage;
  }

  openDevTools(): void {
    const { browser } = this.#pipe ?? {};
    browser?.send('Target.openDevTools', { targetId: this.#targetId }).then(({ targetId }) => {
      const page = new BrowserPage(this.#context, {});
      page.#pipe = this.#pipe;
      page.#targetId = targetId;
      this.#devToolsPage = page;
      const onDestroyed = (target: { targetId: string }) => {
        if (target.targetId !== targetId) return;
        browser.off('Target.targetDestroyed', onDestroyed);
        this.#devToolsPage = null;
        page.destroy();
      };
      browser.on('Target.targetDestroyed', onDestroyed);
      browser.tell('Target.setDiscoverTargets', { discover: true });
      this.emit('devtools-opened');
    }, logUnlessEnded);
  }

  closeDevTools(): void {
    this.#devToolsPage?.close();
  }

  isDevToolsOpened(): boolean {
    return this.#devToolsPage !== null;
  }

  close(): void {
    this.#pipe?.browser.tell('Target.closeTarget', { targetId: this.#targetId });
  }

  #onCrashed(): void {
    // Before its first document, the window's page takes the browser along, which tells of that itself.
    if (!this.#url && !this.hostWebContents) return;
    console.error(`The page ${this.#url} has crashed`);
    this.emit('render-process-gone');
  }

  async #answer(id: unknown, channel: string, args: unknown[]): Promise<void> {
    // The answer is for this document: the next one counts its requests from the start again.
    const reply = this.#line?.toThisDocument();
    try {
      const result = await this.#context.messages.invoke(this, channel, ...args);
      reply?.('result', id, result);
    } catch (error) {
      reply?.('error', id, error instanceof Error ? error : new Error(String(error)));
    }
  }
}

function withoutHash(url: string): string {
  return url.replace(/#.*$/, '');
}

function isContextMenu(value: unknown): value is ContextMenuParams {
  return (
    typeof value === 'object' && value !== null && 'x' in value && 'linkURL' in value && 'editFlags' in value
  );
}
