import { relative, sep } from 'node:path';
import type { Webview as ApiWebview, WebviewOptions } from '@velkor-desktop/api';
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';
import type { Uri } from '@velkor-desktop/core-api/uri';
import { WEBVIEW_HOST } from '@velkor-desktop/core-api/webview-host';

interface WebviewDetails {
  /** The panel's id. */
  id: string;
  viewType: string;
  /** Starts the host name under which the page gets the extension's files. */
  uuid: string;
  extension: ExtensionDescriptor;
  options: WebviewOptions;
  port: number;
}

/** What an extension has of the page in its panel. */
export class Webview implements ApiWebview {
  readonly #details: WebviewDetails;
  readonly #apiSender: ApiSender;
  readonly #onDidReceiveMessage = new EventEmitter<unknown>();
  readonly onDidReceiveMessage = this.#onDidReceiveMessage.event;
  #options: WebviewOptions;
  #html = '';
  #isDisposed = false;
  /** What the page has last saved. */
  state: unknown = {};

  constructor(details: WebviewDetails, apiSender: ApiSender) {
    this.#details = details;
    this.#options = details.options;
    this.#apiSender = apiSender;
  }

  get uuid(): string {
    return this.#details.uuid;
  }

  get extensionInfo(): ExtensionDescriptor {
    return this.#details.extension;
  }

  get html(): string {
    this.#assertUsable();
    return this.#html;
  }

  set html(html: string) {
    this.#assertUsable();
    if (html === this.#html) return;
    this.#html = html;
    this.#apiSender.send('webview-update:html', { id: this.#details.id, html });
  }

  /** Also of a disposed one, whose panel may stay. */
  get lastHtml(): string {
    return this.#html;
  }

  get options(): WebviewOptions {
    this.#assertUsable();
    return this.#options;
  }

  set options(options: WebviewOptions) {
    this.#assertUsable();
    const isSame = JSON.stringify(options) === JSON.stringify(this.#options);
    this.#options = options;
    if (!isSame) this.#apiSender.send('webview-update:options', { id: this.#details.id, options });
  }

  get cspSource(): string {
    return `http://*.${WEBVIEW_HOST}:${this.#details.port}/`;
  }

  async postMessage(message: unknown): Promise<boolean> {
    if (this.#isDisposed) return false;
    this.#apiSender.send('webview-post-message', { id: this.#details.id, message });
    return true;
  }

  receiveMessage(data: unknown): void {
    this.#onDidReceiveMessage.fire(data);
  }

  /** For files in the extension's folder: the page gets no others. */
  asWebviewUri(uri: Uri): Uri {
    if (uri.scheme === 'http' || uri.scheme === 'https') return uri;
    if (uri.scheme !== 'file') throw new Error(`The resource ${uri} is not supported.`);
    const { uuid, port, extension } = this.#details;
    const names = relative(extension.extensionPath, uri.fsPath).split(sep);
    const path = names.map(encodeURIComponent).join('/');
    // Without its last slash, a folder is no base for the addresses of what is in it.
    const end = path && ['/', sep].some(separator => uri.fsPath.endsWith(separator)) ? '/' : '';
    return uri.with({
      scheme: 'http',
      authority: `${uuid}.${WEBVIEW_HOST}:${port}`,
      path: `/${path}${end}`,
    });
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#onDidReceiveMessage.dispose();
  }

  #assertUsable(): void {
    if (!this.#isDisposed) return;
    throw new Error(`The webview coming from ${this.#details.viewType} has been disposed.`);
  }
}
