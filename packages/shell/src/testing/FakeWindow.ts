/*
 * Plays a window's life through in the order of its events. Loading passes through the page, which
 * emits its own events before the window emits `ready-to-show`. Closing asks the listeners of
 * `close` first, then ends the page and emits `closed`.
 */
import { EventEmitter } from 'node:events';
import { PreventableEvent } from '../PreventableEvent.ts';
import type { Rectangle, Window, WindowEvents, WindowOptions } from '../Window.ts';
import { FakePage } from './FakePage.ts';

/** A window without a screen: it keeps its state, and loads a page at once. */
export class FakeWindow extends EventEmitter<WindowEvents> implements Window {
  readonly options: WindowOptions;
  readonly webContents = new FakePage();
  #bounds: Rectangle;
  #isVisible: boolean;
  #isMinimized = false;
  #isMaximized = false;
  #isDestroyed = false;

  constructor(options: WindowOptions) {
    super();
    this.options = options;
    // The position starts at 0, 0 whatever the options say.
    this.#bounds = { x: 0, y: 0, width: options.width ?? 800, height: options.height ?? 600 };
    this.#isVisible = options.show ?? true;
  }

  loadFile(path: string): Promise<void> {
    return this.loadURL(`file://${path}`);
  }

  async loadURL(url: string): Promise<void> {
    // Lets the caller go on first, so that listeners added right after the call still hear the
    // events of loading.
    await Promise.resolve();
    this.webContents.load(url);
    this.emit('ready-to-show');
  }

  show(): void {
    this.#isVisible = true;
  }

  hide(): void {
    this.#isVisible = false;
  }

  focus(): void {}

  moveTop(): void {}

  isVisible(): boolean {
    return this.#isVisible;
  }

  minimize(): void {
    this.#isMinimized = true;
  }

  isMinimized(): boolean {
    return this.#isMinimized;
  }

  restore(): void {
    this.#isMinimized = false;
  }

  maximize(): void {
    this.#isMaximized = true;
  }

  isMaximized(): boolean {
    return this.#isMaximized;
  }

  unmaximize(): void {
    this.#isMaximized = false;
  }

  /** Takes a moment, as on a Mac. */
  setFullScreen(isFullScreen: boolean): void {
    // No state is kept: a test that needs the change has to wait for the event, which comes after
    // the current code has finished.
    setImmediate(() => this.emit(isFullScreen ? 'enter-full-screen' : 'leave-full-screen'));
  }

  close(): void {
    const event = new PreventableEvent();
    this.emit('close', event);
    // A listener that prevents the default keeps the window open. `destroy`, called directly,
    // doesn't ask.
    if (!event.defaultPrevented) this.destroy();
  }

  destroy(): void {
    // The flag is set before any event, so a listener that destroys the window again changes
    // nothing, and `closed` comes once.
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.webContents.close();
    this.emit('closed');
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  getNormalBounds(): Rectangle {
    return { ...this.#bounds };
  }

  setBounds(bounds: Partial<Rectangle>): void {
    // What isn't given stays: a width of 1000 for a window of 800 by 600 makes it 1000 by 600.
    this.#bounds = { ...this.#bounds, ...bounds };
  }

  setSize(width: number, height: number): void {
    this.setBounds({ width, height });
  }

  setPosition(x: number, y: number): void {
    this.setBounds({ x, y });
  }

  setProgressBar(): void {}
}
