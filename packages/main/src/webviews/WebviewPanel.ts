/*
 * Keeps what an extension sees of one page: its title, icon, visibility and webview. Title and
 * icon changes go out through the `ApiSender`, while visibility comes in through `updateViewState`
 * and reaches the extension as an event. Disposal takes the webview along and then tells the
 * listeners; `WebviewRegistry` relies on that event to forget the panel.
 */
import type { WebviewPanel as ApiWebviewPanel } from '@velkor-desktop/api';
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { NavigationPage } from '@velkor-desktop/core-api/navigation-page';
import type { Webview } from './Webview.ts';

interface PanelDetails {
  id: string;
  viewType: string;
  title: string;
  iconPath: ApiWebviewPanel['iconPath'];
  webview: Webview;
}

/** A page of an extension in the main window. */
export class WebviewPanel implements ApiWebviewPanel {
  readonly internalId: string;
  readonly webview: Webview;
  readonly #viewType: string;
  readonly #apiSender: ApiSender;
  readonly #onDidDispose = new EventEmitter();
  readonly onDidDispose = this.#onDidDispose.event;
  readonly #onDidChangeViewState = new EventEmitter<{ webviewPanel: ApiWebviewPanel }>();
  readonly onDidChangeViewState = this.#onDidChangeViewState.event;
  #title: string;
  #iconPath: ApiWebviewPanel['iconPath'];
  #isVisible = false;
  #isActive = false;
  #isDisposed = false;

  constructor({ id, viewType, title, iconPath, webview }: PanelDetails, apiSender: ApiSender) {
    this.internalId = id;
    this.#viewType = viewType;
    this.#title = title;
    this.#iconPath = iconPath;
    this.webview = webview;
    this.#apiSender = apiSender;
  }

  get viewType(): string {
    this.#assertUsable();
    return this.#viewType;
  }

  get title(): string {
    this.#assertUsable();
    return this.#title;
  }

  set title(title: string) {
    this.#assertUsable();
    if (title === this.#title) return;
    this.#title = title;
    this.#apiSender.send('webview-panel-update:title', { id: this.internalId, title });
  }

  get iconPath(): ApiWebviewPanel['iconPath'] {
    return this.#iconPath;
  }

  set iconPath(iconPath: ApiWebviewPanel['iconPath']) {
    this.#assertUsable();
    // Compared by identity: a new light and dark pair counts as a change even if it holds the same
    // two icons.
    if (iconPath === this.#iconPath) return;
    this.#iconPath = iconPath;
    this.#apiSender.send('webview-update');
  }

  get visible(): boolean {
    this.#assertUsable();
    return this.#isVisible;
  }

  get active(): boolean {
    this.#assertUsable();
    return this.#isActive;
  }

  reveal(): void {
    this.#assertUsable();
    const parameters = { id: this.internalId };
    this.#apiSender.send('navigate', { page: NavigationPage.WEBVIEW, parameters });
  }

  updateViewState(isVisible: boolean, isActive: boolean): void {
    if (this.#isDisposed || (isVisible === this.#isVisible && isActive === this.#isActive)) return;
    // Both flags are stored before the event, because listeners read `visible` and `active` from
    // the panel they are given.
    this.#isVisible = isVisible;
    this.#isActive = isActive;
    this.#onDidChangeViewState.fire({ webviewPanel: this });
  }

  dispose(): void {
    if (this.#isDisposed) return;
    // Set first, so that a listener that disposes the panel again returns at the check above.
    // Listeners that read the title by now get the error.
    this.#isDisposed = true;
    this.webview.dispose();
    this.#onDidDispose.fire();
    this.#onDidDispose.dispose();
    this.#onDidChangeViewState.dispose();
  }

  #assertUsable(): void {
    if (!this.#isDisposed) return;
    // Reads the private fields, as the getters would call this method again without end.
    throw new Error(`The webview panel ${this.#viewType}/${this.#title} has been disposed.`);
  }
}
