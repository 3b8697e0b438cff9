import { EventEmitter } from 'node:events';
import type { Protocol } from 'devtools-protocol';
import type { LocalFiles } from '../LocalFiles.ts';
import { PreventableEvent } from '../PreventableEvent.ts';
import type { Rectangle, Window, WindowEvents, WindowOptions } from '../Window.ts';
import { BrowserPage, type PageContext } from './BrowserPage.ts';
import type { BrowserProcess } from './BrowserProcess.ts';
import type { Companion } from './Companion.ts';
import type { BrowserWindowState } from './companionWorker.ts';
import { logUnlessEnded, SessionEnded } from './DevToolsSession.ts';

/**
 * The window of a browser. The user can close it at any moment, and nobody can hold that: the browser then ends, and showing
 * the window again starts another one, which loads the page anew. A browser that fails takes the page with it, as a crash.
 */
export class AppWindow extends EventEmitter<WindowEvents> implements Window {
  readonly webContents: BrowserPage;
  readonly #startBrowser: (bounds: Rectangle) => Promise<BrowserProcess>;
  readonly #files: LocalFiles;
  /** While the window is open, or about to be. */
  #opened: Promise<BrowserProcess> | undefined;
  #browser: BrowserProcess | undefined;
  #windowId = 0;
  #bounds: Rectangle;
  #newBounds: Partial<Rectangle> | undefined;
  /** The browser opens the window in its place. What is asked for meanwhile waits, so that the window doesn't jump about. */
  #isPlaced: boolean;
  readonly #minimum: { width: number; height: number };
  #state: BrowserWindowState['state'] = 'normal';
  #isShown: boolean;
  #isDestroyed = false;

  constructor(
    startBrowser: (bounds: Rectangle) => Promise<BrowserProcess>,
    context: PageContext,
    { width = 800, height = 600, minWidth = 0, minHeight = 0, show = true, webPreferences }: WindowOptions,
    openedBounds?: Rectangle,
  ) {
    super();
    this.#startBrowser = startBrowser;
    this.#files = context.files;
    this.#minimum = { width: minWidth, height: minHeight };
    this.#isPlaced = openedBounds !== undefined;
    this.#bounds = openedBounds ?? { x: 0, y: 0, width, height };
    this.#isShown = show;
    this.webContents = new BrowserPage(context, {
      preload: webPreferences?.preload,
      showsViews: webPreferences?.webviewTag ?? false,
      zoom: factor => this.#browser?.companion.call('setZoom', factor).catch(logUnlessEnded),
    });
    this.webContents.on('did-finish-load', () => this.#onLoaded());
    this.setSize(width, height);
  }

  get companion(): Companion | undefined {
    return this.#browser?.companion;
  }

  loadFile(path: string): Promise<void> {
    this.webContents.requestedUrl = this.#files.publishPage(path);
    return this.#load();
  }

  show(): void {
    this.#isShown = true;
    if (!this.#opened) this.#load().catch(logUnlessEnded);
    else if (this.#state === 'minimized') this.#setState('normal');
  }

  /** The browser can't hide a window, but it can minimise it. */
  hide(): void {
    this.#isShown = false;
    if (this.#opened) this.#setState('minimized');
  }

  isVisible(): boolean {
    return this.#isShown && this.#opened !== undefined;
  }

  focus(): void {
    this.#browser?.companion.call('focusWindow').catch(logUnlessEnded);
  }

  moveTop(): void {
    this.focus();
  }

  minimize(): void {
    this.#setState('minimized');
  }

  isMinimized(): boolean {
    return this.#state === 'minimized';
  }

  restore(): void {
    this.#setState('normal');
  }

  maximize(): void {
    this.#setState('maximized');
  }

  isMaximized(): boolean {
    return this.#state === 'maximized';
  }

  unmaximize(): void {
    this.#setState('normal');
  }

  setFullScreen(isFullScreen: boolean): void {
    if (isFullScreen !== (this.#state === 'fullscreen')) this.toggleFullScreen();
  }

  toggleFullScreen(): void {
    this.#setState(this.#state === 'fullscreen' ? 'normal' : 'fullscreen');
  }

  close(): void {
    const event = new PreventableEvent();
    this.emit('close', event);
    if (!event.defaultPrevented) this.destroy();
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#opened?.then(browser => browser.close(), logUnlessEnded);
    this.webContents.destroy();
    this.emit('closed');
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  getNormalBounds(): Rectangle {
    return { ...this.#bounds };
  }

  setBounds(bounds: Partial<Rectangle>): void {
    this.#bounds = { ...this.#bounds, ...bounds };
    // A new size and a new position that come together make one change.
    if (!this.#newBounds) queueMicrotask(() => this.#applyBounds());
    this.#newBounds = { ...this.#newBounds, ...bounds };
  }

  setSize(width: number, height: number): void {
    this.setBounds({ width, height });
  }

  setPosition(x: number, y: number): void {
    this.setBounds({ x, y });
  }

  /** A browser's icon shows no progress. */
  setProgressBar(): void {}

  async #open(): Promise<BrowserProcess> {
    const browser = await this.#startBrowser(this.#bounds);
    const { pipe, page, targetId } = browser;
    this.#browser = browser;
    const connected = this.webContents.connect(pipe, page, targetId);
    // After the page itself, which then knows that it shows nothing any more.
    page.once('detached', isBrowserLost => void this.#onGone(browser, isBrowserLost));
    pipe.browser.send('Browser.getWindowForTarget', { targetId }).then(({ windowId, bounds }) => {
      const { left = 0, top = 0 } = bounds;
      this.#bounds = { ...this.#bounds, x: left, y: top, ...this.#newBounds };
      this.#windowId = windowId;
      if (this.#state !== 'normal') this.#change({ windowState: this.#state });
      this.#applyBounds();
    }, logUnlessEnded);
    await connected;
    return browser;
  }

  /** Resolves when the page has loaded. That its window or its browser has gone meanwhile is told by their events. */
  #load(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.webContents.once('did-finish-load', resolve);
      this.#navigate().catch((error: unknown) => {
        if (!(error instanceof SessionEnded)) reject(error);
      });
    });
  }

  async #navigate(): Promise<void> {
    this.#opened ??= this.#open();
    const { page } = await this.#opened.catch((error: unknown) => {
      this.#opened = undefined;
      throw error;
    });
    const url = this.webContents.requestedUrl;
    const { errorText } = await page.send('Page.navigate', { url });
    if (errorText) throw new Error(`${url} can't be shown: ${errorText}`);
  }

  #onLoaded(): void {
    this.emit('ready-to-show');
    // Whoever waited for the page has shown the window by now, if it is to be seen.
    setImmediate(() => {
      this.#isPlaced = false;
      this.#applyBounds();
      if (!this.#isShown) this.#setState('minimized');
    });
    // Only now: the first picture should not wait for it.
    const { companion } = this.#browser ?? {};
    if (companion?.listenerCount('window')) return;
    companion?.on('window', state => this.#onMoved(state));
    companion?.on('zoom', factor => this.webContents.onZoomed(factor));
    this.webContents.applyZoom();
  }

  #onMoved({ left: x, top: y, width, height, state }: BrowserWindowState): void {
    this.#state = state;
    if (state !== 'normal') return;
    const before = this.#bounds;
    this.#bounds = { x, y, width, height };
    if (before.x !== x || before.y !== y) this.emit('move');
    if (before.width !== width || before.height !== height) this.emit('resize');
    const { width: minWidth, height: minHeight } = this.#minimum;
    if (width < minWidth || height < minHeight) {
      this.setSize(Math.max(width, minWidth), Math.max(height, minHeight));
    }
  }

  /** The user has closed the window, or the browser has failed. */
  async #onGone(browser: BrowserProcess, isBrowserLost: boolean): Promise<void> {
    const wasShown = this.#isShown;
    this.#opened = undefined;
    this.#browser = undefined;
    this.#windowId = 0;
    this.#state = 'normal';
    this.#isShown = false;
    this.#newBounds = undefined;
    this.#isPlaced = true;
    // Off-screen, a browser without a window lives on.
    if (!isBrowserLost) void browser.close();
    else if ((await browser.ended) && !this.#isDestroyed) {
      this.#isShown = wasShown;
      this.webContents.emit('render-process-gone');
      return;
    }
    if (this.#isDestroyed) return;
    console.log(isBrowserLost ? 'The browser has ended' : 'The window was closed');
    this.close();
  }

  #setState(windowState: BrowserWindowState['state']): void {
    if (this.#state === windowState) return;
    this.#state = windowState;
    this.#change({ windowState });
    if (windowState === 'normal') this.#applyBounds();
  }

  #applyBounds(): void {
    if (this.#state !== 'normal' || this.#isPlaced || !this.#windowId || !this.#newBounds) return;
    const { x: left, y: top, width, height } = this.#newBounds;
    this.#newBounds = undefined;
    this.#change({ left, top, width, height });
  }

  #change(bounds: Protocol.Browser.Bounds): void {
    if (!this.#windowId) return;
    this.#browser?.pipe.browser.tell('Browser.setWindowBounds', { windowId: this.#windowId, bounds });
  }
}
