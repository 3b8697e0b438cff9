/*
 * Makes the panels of all extensions and finds them again by id when the page reports something. A
 * new panel gets two keys: a counted id for messages, and a random UUID under which the HTTP
 * server publishes the extension's folder. The listener added at creation undoes both when the
 * panel is disposed. Listings are built from the map at each call, so they show the current title,
 * HTML and state.
 */
import { randomUUID } from 'node:crypto';
import type { WebviewPanel as ApiWebviewPanel, WebviewOptions, WebviewPanelInfo } from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';
import { Uri } from '@velkor-desktop/core-api/uri';
import type { WebviewInfo } from '@velkor-desktop/core-api/webview-info';
import { inject, injectable } from 'inversify';
import { getBase64Image } from '../icons/getBase64Image.ts';
import type { WebviewPages } from '../navigation/NavigationTargets.ts';
import { Webview } from './Webview.ts';
import { WebviewHttpServer } from './WebviewHttpServer.ts';
import { WebviewPanel } from './WebviewPanel.ts';

/** The pages that extensions have in the main window. */
@injectable()
export class WebviewRegistry implements WebviewPages {
  readonly #panels = new Map<string, WebviewPanel>();
  #nextId = 0;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(WebviewHttpServer) private readonly server: WebviewHttpServer,
  ) {}

  createWebviewPanel(
    extension: ExtensionDescriptor,
    viewType: string,
    title: string,
    options: WebviewOptions = {},
  ): WebviewPanel {
    // Ids count up from '0' and aren't used again: once '0' is disposed the next panel is '1', and
    // a late message for '0' finds nobody.
    const id = String(this.#nextId++);
    const uuid = randomUUID();
    // Read once for each panel, so the webview gets the port that the server has at this moment.
    const { port } = this.server;
    const webview = new Webview({ id, viewType, uuid, extension, options, port }, this.apiSender);
    const iconPath = toUris(extension.icon);
    const panel = new WebviewPanel({ id, viewType, title, iconPath, webview }, this.apiSender);
    this.#panels.set(id, panel);
    this.server.publish(uuid, extension.extensionPath);
    // Runs within `panel.dispose()`; disposing only the webview leaves the panel listed. The page
    // is told last, so a listing it then asks for no longer has the panel.
    panel.onDidDispose(() => {
      this.#panels.delete(id);
      this.server.withdraw(uuid);
      this.apiSender.send('webview-delete', id);
    });
    this.apiSender.send('webview-create', id);
    return panel;
  }

  listWebviews(): WebviewInfo[] {
    // Taking `viewType` and `title` out calls getters that throw for a disposed panel, so disposed
    // panels must have left the map.
    return Array.from(this.#panels.values(), ({ internalId, viewType, title, iconPath, webview }) => ({
      id: internalId,
      viewType,
      sourcePath: webview.extensionInfo.extensionPath,
      html: webview.lastHtml,
      icon: toImage(iconPath),
      name: title,
      uuid: webview.uuid,
      state: webview.state,
    }));
  }

  listSimpleWebviews(): WebviewPanelInfo[] {
    return Array.from(this.#panels.values(), ({ internalId: id, viewType, title }) => ({
      id,
      viewType,
      title,
    }));
  }

  /** Tells the extensions which webview the user sees; an empty id for none. */
  makeDefaultWebviewVisible(id: string): void {
    // Goes through a copy, since listeners run in this loop and may add or dispose panels.
    for (const panel of [...this.#panels.values()]) {
      // Visible and active change together here. With panels '0' and '1', the id '1' gives the
      // first false for both and the second true for both.
      const isShown = panel.internalId === id;
      panel.updateViewState(isShown, isShown);
    }
  }

  /** What the page sends its extension. */
  postMessageToWebview(id: string, { data }: { data: unknown }): void {
    // A message for an id without a panel is dropped quietly.
    this.#panels.get(id)?.webview.receiveMessage(data);
  }

  updateWebviewState(id: string, state: unknown): void {
    const panel = this.#panels.get(id);
    if (panel) panel.webview.state = state;
  }
}

function toUris(icon: ExtensionDescriptor['icon']): ApiWebviewPanel['iconPath'] {
  if (icon === undefined) return undefined;
  if (typeof icon === 'string') return Uri.file(icon);
  return { light: Uri.file(icon.light), dark: Uri.file(icon.dark) };
}

/** The page can't load files: it gets the picture itself, which an extension's own icon already is. */
function toImage(icon: ApiWebviewPanel['iconPath']): string | undefined {
  // Only a single icon becomes a picture; a light and dark pair, like no icon, gives undefined.
  if (!(icon instanceof Uri)) return undefined;
  return icon.path.startsWith('data:') ? icon.path : getBase64Image(icon.fsPath);
}
