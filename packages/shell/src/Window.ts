import type { Cancellable, Notices } from './Notices.ts';
import type { Page } from './Page.ts';

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface WindowOptions {
  width?: number;
  height?: number;
  minWidth?: number;
  minHeight?: number;
  show?: boolean;
  autoHideMenuBar?: boolean;
  backgroundColor?: string;
  icon?: string;
  frame?: boolean;
  titleBarStyle?: 'default' | 'hidden';
  /** Where macOS puts the window's buttons. */
  trafficLightPosition?: { x: number; y: number };
  webPreferences?: {
    /** The bridge script's file: it runs before the page's own scripts, in a context of its own. */
    preload?: string;
    webSecurity?: boolean;
    /** Whether the page may show embedded views. */
    webviewTag?: boolean;
  };
}

export type WindowEvents = {
  'ready-to-show': [];
  move: [];
  resize: [];
  /** Someone closes the window; a listener may keep it. */
  close: [event: Cancellable];
  closed: [];
  'enter-full-screen': [];
  /** Only macOS is sure to tell. */
  'leave-full-screen': [];
};

/** Any top-level window. */
export interface BaseWindow {
  show(): void;
  hide(): void;
  focus(): void;
  isVisible(): boolean;
  minimize(): void;
  isMinimized(): boolean;
  restore(): void;
  maximize(): void;
  isMaximized(): boolean;
  unmaximize(): void;
  /** On macOS this takes a moment, as the window has a screen of its own there. */
  setFullScreen(isFullScreen: boolean): void;
  moveTop(): void;
  /** Asks the listeners of `close` first. */
  close(): void;
  /** Closes without asking. */
  destroy(): void;
  isDestroyed(): boolean;

  /** While it is maximized or minimized, those that it goes back to. */
  getNormalBounds(): Rectangle;
  setBounds(bounds: Partial<Rectangle>): void;
  setSize(width: number, height: number): void;
  setPosition(x: number, y: number): void;

  /** Progress on the application's icon, from 0 to 1; -1 takes it away. */
  setProgressBar(progress: number): void;
}

/** A window that shows a page. */
export interface Window extends BaseWindow, Notices<WindowEvents> {
  readonly webContents: Page;
  /** Resolves when the page has loaded. */
  loadFile(path: string): Promise<void>;
}

export interface Windows {
  /** The desktop draws a frame around every window, whatever its options say of one. */
  readonly areFramed?: boolean;
  create(options: WindowOptions): Window;
  /** Every window, in the order of their creation. */
  getAllWindows(): Window[];
}
