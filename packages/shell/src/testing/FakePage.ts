import { EventEmitter } from 'node:events';
import type { Page, PageEvents } from '../Page.ts';

/** A page without a browser: `sent` holds what it was sent, and a test emits its events. */
export class FakePage extends EventEmitter<PageEvents> implements Page {
  static #lastId = 0;

  readonly id = ++FakePage.#lastId;
  readonly sent: [channel: string, ...args: unknown[]][] = [];
  readonly hostWebContents: Page | null;
  readonly devToolsWebContents = null;
  url = '';
  isGone = false;
  #hasCrashed = false;
  #zoomLevel = 0;
  #showsDevTools = false;
  #openWindow: Parameters<Page['setWindowOpenHandler']>[0] | undefined;
  #requestPermission: Parameters<Page['session']['setPermissionRequestHandler']>[0] | undefined;
  #checkPermission: Parameters<Page['session']['setPermissionCheckHandler']>[0] = () => true;

  readonly session: Page['session'] = {
    setPermissionRequestHandler: handler => {
      this.#requestPermission = handler;
    },
    setPermissionCheckHandler: handler => {
      this.#checkPermission = handler;
    },
  };

  constructor(hostWebContents: Page | null = null) {
    super();
    this.hostWebContents = hostWebContents;
  }

  /** As if the page's process ended. Its window can load it anew. */
  crash(): void {
    this.#hasCrashed = true;
    this.emit('render-process-gone');
  }

  load(url: string): void {
    this.url = url;
    this.#hasCrashed = false;
    this.emit('dom-ready');
    this.emit('did-finish-load');
  }

  /** As if the page's scripts opened a window. */
  openWindow(url: string): void {
    this.#openWindow?.({ url });
  }

  /** As if the page asked for a permission; answers whether it got it. */
  requestPermission(permission: string): Promise<boolean> {
    return new Promise(resolve => {
      if (this.#requestPermission) this.#requestPermission(this, permission, resolve);
      else resolve(true);
    });
  }

  /** As if the page took what it needs a permission for; answers whether it got it. */
  usePermission(permission: string): boolean {
    return this.#checkPermission(this, permission);
  }

  getType(): string {
    return this.hostWebContents ? 'webview' : 'window';
  }

  getURL(): string {
    return this.url;
  }

  isLoading(): boolean {
    return false;
  }

  isDestroyed(): boolean {
    return this.isGone;
  }

  reload(): void {}

  send(channel: string, ...args: unknown[]): void {
    if (this.isGone) throw new TypeError('Object has been destroyed');
    if (this.#hasCrashed) {
      // As Electron does.
      console.error('Error sending from webFrameMain: ', new Error('Render frame was disposed'));
      return;
    }
    // What can't be cloned doesn't reach a real page either.
    this.sent.push([channel, ...structuredClone(args)]);
  }

  getZoomLevel(): number {
    return this.#zoomLevel;
  }

  setZoomLevel(level: number): void {
    this.#zoomLevel = level;
  }

  setWindowOpenHandler(handler: Parameters<Page['setWindowOpenHandler']>[0]): void {
    this.#openWindow = handler;
  }

  openDevTools(): void {
    this.#showsDevTools = true;
  }

  closeDevTools(): void {
    this.#showsDevTools = false;
  }

  isDevToolsOpened(): boolean {
    return this.#showsDevTools;
  }

  close(): void {
    this.isGone = true;
    this.emit('destroyed');
  }
}
