import type { Cancellable, Notices } from './Notices.ts';

export type PageEvents = {
  /** At every load, once the document is there. */
  'dom-ready': [];
  'did-finish-load': [];
  /** The page wants to go to another address. */
  'will-navigate': [event: Cancellable, url: string];
  /**
   * Any frame starts to load an address. Only Electron tells of this, and of redirects: a browser asks about each address on
   * the way by `will-navigate`.
   */
  'did-start-navigation': [event: unknown, url: string, isInPlace: boolean, isMainFrame: boolean];
  /** What a frame loads comes from another address than the one that it started with. */
  'will-redirect': [event: Cancellable, url: string, isInPlace: boolean, isMainFrame: boolean];
  /** The page is about to show an embedded view; the preferences and attributes may still be changed. */
  'will-attach-webview': [
    event: Cancellable,
    preferences: EmbeddedViewPreferences,
    attributes: Record<string, string>,
  ];
  'did-attach-webview': [event: unknown, view: Page];
  'context-menu': [event: unknown, params: ContextMenuParams];
  'devtools-opened': [];
  /** The page has crashed, alone or with its browser. Its window stays, and can load it anew. */
  'render-process-gone': [];
  destroyed: [];
};

export interface EmbeddedViewPreferences {
  /** The bridge script's file. */
  preload?: string;
  contextIsolation?: boolean;
  nodeIntegration?: boolean;
  sandbox?: boolean;
  /** Keeps the view from asking for new windows. */
  disablePopups?: boolean;
  /** Leaves out the background of a page that sets none. */
  transparent?: boolean;
}

/** Where the page was clicked, and on what. */
export interface ContextMenuParams {
  x: number;
  y: number;
  /** The address of the link that was clicked, or an empty text. */
  linkURL: string;
  linkText: string;
  selectionText: string;
  isEditable: boolean;
  editFlags: { canCut: boolean; canCopy: boolean; canPaste: boolean; canSelectAll: boolean };
}

/** What runs in a window, or in an embedded view of its page. */
export interface Page extends Notices<PageEvents> {
  readonly id: number;
  /** `webview` for an embedded view. */
  getType(): string;
  /** The page that shows this embedded view. */
  readonly hostWebContents: Page | null;
  getURL(): string;
  isLoading(): boolean;
  isDestroyed(): boolean;
  reload(): void;
  /** Messages arrive in the order in which they were sent. */
  send(channel: string, ...args: unknown[]): void;

  /** 0 is the natural size; each whole level scales by 1.2. */
  getZoomLevel(): number;
  setZoomLevel(level: number): void;

  setWindowOpenHandler(handler: (details: { url: string }) => { action: 'deny' }): void;
  readonly session: {
    setPermissionRequestHandler(
      handler: (page: Page, permission: string, callback: (granted: boolean) => void) => void,
    ): void;
    /** Decides about what a page takes without asking for it. */
    setPermissionCheckHandler(handler: (page: Page | null, permission: string) => boolean): void;
  };

  openDevTools(): void;
  closeDevTools(): void;
  isDevToolsOpened(): boolean;
  readonly devToolsWebContents: Page | null;
  close(): void;
}

/** Finds pages by the id that they have while they live. */
export interface Pages {
  fromId(id: number): Page | undefined;
}
