import type { Page } from '@velkor-desktop/shell/Page';
import { type EmbeddedViewKind, mayEmbeddedViewRequest } from '../ipc/embeddedViewRequests.ts';

/** Rules which views a page may embed, and remembers of each what it is. */
export class EmbeddedViews {
  readonly #bridgeScripts: ReadonlyMap<string, EmbeddedViewKind>;
  readonly #kinds = new WeakMap<Page, EmbeddedViewKind>();

  /** Given the file of each kind's bridge script. */
  constructor(bridgeScripts: Record<EmbeddedViewKind, string>) {
    this.#bridgeScripts = new Map([
      [bridgeScripts.webview, 'webview'],
      [bridgeScripts['docker-extension'], 'docker-extension'],
    ]);
  }

  /** Lets a page embed only views with one of the bridge scripts, cut off from the system, and without pop-ups. */
  guard(page: Page): void {
    const attached: EmbeddedViewKind[] = [];
    page.on('will-attach-webview', (event, preferences, attributes) => {
      const kind = this.#bridgeScripts.get(preferences.preload ?? '');
      if (!kind || isSet(attributes.allowpopups) || isSet(attributes.nodeintegration)) {
        event.preventDefault();
        console.error(`Refused an embedded view of ${attributes.src}`);
        return;
      }
      preferences.contextIsolation = true;
      preferences.nodeIntegration = false;
      preferences.sandbox = true;
      attached.push(kind);
    });
    page.on('did-attach-webview', (_event, view) => {
      const kind = attached.shift();
      if (kind) this.#kinds.set(view, kind);
    });
  }

  mayRequest(view: Page, channel: string, args: unknown[]): boolean {
    const kind = this.#kinds.get(view);
    return kind !== undefined && mayEmbeddedViewRequest(kind, channel, args);
  }
}

/** Electron names every attribute, with the value `false` where the element doesn't have it. */
function isSet(attribute: unknown): boolean {
  return attribute !== undefined && String(attribute) !== 'false';
}
