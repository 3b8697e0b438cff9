import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Uri } from '@velkor-desktop/core-api/uri';

/** The extension's own record of its page: the application doesn't read it. */
export type WebviewOptions = Record<string, unknown>;

/** The page inside a `WebviewPanel`. */
export interface Webview {
  html: string;
  options: WebviewOptions;
  /** The origin of the extension's files, for the page's content security policy. */
  readonly cspSource: string;
  readonly onDidReceiveMessage: Event<unknown>;
  /** Resolves with whether there was a page to take it. */
  postMessage(message: unknown): Promise<boolean>;
  /** The address under which the page loads a file of the extension. */
  asWebviewUri(uri: Uri): Uri;
}

/** A page of the extension in the main window. */
export interface WebviewPanel {
  readonly viewType: string;
  title: string;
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
