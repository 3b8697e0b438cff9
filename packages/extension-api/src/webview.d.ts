import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Uri } from '@velkor-desktop/core-api/uri';

/** The extension's own record of its page: the application doesn't read it. */
export type WebviewOptions = Record<string, unknown>;

/**
 * The page inside a `WebviewPanel`. Its scripts reach the extension through `acquireVelkorDesktopApi()`. Once the panel is
 * disposed, `html` and `options` throw.
 */
export interface Webview {
  /** Another text loads the page anew, with the state that it has saved. */
  html: string;
  options: WebviewOptions;
  /** The origin of the extension's files, for the page's content security policy. */
  readonly cspSource: string;
  readonly onDidReceiveMessage: Event<unknown>;
  /** Only the page that is open gets it. Resolves with whether the panel still exists. */
  postMessage(message: unknown): Promise<boolean>;
  /** The address under which the page loads a file of the extension's folder. Throws for what is neither that nor on the web. */
  asWebviewUri(uri: Uri): Uri;
}

/** A page of the extension in the main window. Once disposed, its properties and `reveal` throw. */
export interface WebviewPanel {
  readonly viewType: string;
  title: string;
  /** The page's icon in the navigation bar, which shows its own in place of a pair. The extension's when not set. */
  iconPath?: Uri | { readonly light: Uri; readonly dark: Uri };
  readonly webview: Webview;
  readonly visible: boolean;
  readonly active: boolean;
  readonly onDidChangeViewState: Event<{ readonly webviewPanel: WebviewPanel }>;
  readonly onDidDispose: Event<void>;
  /** Opens the page. */
  reveal(): void;
  dispose(): void;
}

export interface WebviewPanelInfo {
  id: string;
  viewType: string;
  title: string;
}
