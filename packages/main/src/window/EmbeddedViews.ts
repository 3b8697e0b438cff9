import { fileURLToPath, pathToFileURL } from 'node:url';
import type { Page } from '@velkor-desktop/shell/Page';
import { type EmbeddedViewKind, mayEmbeddedViewRequest } from '../ipc/embeddedViewRequests.ts';

/** The parameter in a view's address that says whose page it shows. */
const OWNER_PARAMETERS: Record<EmbeddedViewKind, string> = {
  webview: 'webviewId',
  'docker-extension': 'extensionName',
};

const KINDS = ['webview', 'docker-extension'] as const;

interface EmbeddedView {
  kind: EmbeddedViewKind;
  owner: string;
}

/** Rules which views a page may embed, and remembers of each what it is. */
export class EmbeddedViews {
  readonly #bridgeScripts: Record<EmbeddedViewKind, string>;
  readonly #views = new WeakMap<Page, EmbeddedView>();

  /** Given the file of each kind's bridge script. */
  constructor(bridgeScripts: Record<EmbeddedViewKind, string>) {
    this.#bridgeScripts = bridgeScripts;
  }

  /** The address under which a page names the bridge script for a view. */
  addressOfBridge(kind: EmbeddedViewKind): string {
    return pathToFileURL(this.#bridgeScripts[kind]).href;
  }

  /** Lets a page embed only views with one of the bridge scripts, cut off from the system, and without pop-ups. */
  guard(page: Page): void {
    const attached: EmbeddedView[] = [];
    page.on('will-attach-webview', (event, preferences, attributes) => {
      const script = toPath(preferences.preload ?? attributes.preload ?? '');
      const kind = KINDS.find(candidate => this.#bridgeScripts[candidate] === script);
      if (!kind || isSet(attributes.allowpopups) || isSet(attributes.nodeintegration)) {
        event.preventDefault();
        console.error(`Refused an embedded view of ${attributes.src}`);
        return;
      }
      preferences.contextIsolation = true;
      preferences.nodeIntegration = false;
      preferences.sandbox = true;
      // Else a link for a new window does nothing: whether it opens anything is up to the page's window-open handler.
      preferences.disablePopups = false;
      // A webview gets the theme's colours, and would be white until then. Other pages may count on black text on white.
      preferences.transparent = kind === 'webview';
      // As the window's page has asked for it: the view's own page could change its address.
      const owner = URL.parse(attributes.src ?? '')?.searchParams.get(OWNER_PARAMETERS[kind]) ?? '';
      attached.push({ kind, owner });
    });
    page.on('did-attach-webview', (_event, view) => {
      const known = attached.shift();
      if (known) this.#views.set(view, known);
    });
  }

  /** The id of the webview, or of the Docker Desktop extension, whose page it is; nothing for the window's page. */
  ownerOf(page: Page): string | undefined {
    return this.#views.get(page)?.owner;
  }

  mayRequest(page: Page, channel: string, args: unknown[]): boolean {
    const view = this.#views.get(page);
    return view !== undefined && mayEmbeddedViewRequest(view.kind, view.owner, channel, args);
  }
}

/** Shells name the script by its path, or as the element does. */
function toPath(script: string): string {
  return script.startsWith('file:') ? fileURLToPath(script) : script;
}

/** Electron names every attribute, with the value `false` where the element doesn't have it. */
function isSet(attribute: unknown): boolean {
  return attribute !== undefined && String(attribute) !== 'false';
}
