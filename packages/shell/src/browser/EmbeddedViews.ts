/*
 * Pairs each `webview` element of a host page with a frame of that page, and gives the frame a
 * `BrowserPage` of its own. The host's session reports a new frame, then the page's `attach`
 * message names the element's key, and both are joined into one view. When the browser starts a
 * target for that frame, its session is connected to the view's page. A view ends when its frame
 * is removed, or with `dispose`.
 */
import { fileURLToPath } from 'node:url';
import type { EmbeddedViewPreferences } from '../Page.ts';
import { PreventableEvent } from '../PreventableEvent.ts';
import { BrowserPage, type PageContext } from './BrowserPage.ts';
import type { DevToolsPipe } from './DevToolsPipe.ts';
import { type DevToolsSession, logUnlessEnded } from './DevToolsSession.ts';

interface View {
  frameId: string;
  page: BrowserPage;
}

/** The frames in which a page shows its `webview` elements. The page's half is `embedViews`. */
export class EmbeddedViews {
  readonly #host: BrowserPage;
  readonly #context: PageContext;
  readonly #devTools: DevToolsSession;
  /** By the key that the page gave the element. */
  readonly #views = new Map<unknown, View>();
  /**
   * An `attach` message carries no frame id and gets this one, so it has to arrive before another
   * frame is attached.
   */
  #lastFrameId = '';

  constructor(host: BrowserPage, context: PageContext, pipe: DevToolsPipe, devTools: DevToolsSession) {
    this.#host = host;
    this.#context = context;
    this.#devTools = devTools;
    devTools.on('Page.frameAttached', ({ frameId }) => {
      this.#lastFrameId = frameId;
    });
    // A frame that moves to another process is detached too, with the reason `swap`; its view has
    // to outlive that.
    devTools.on('Page.frameDetached', ({ frameId, reason }) => {
      if (reason === 'remove') this.#remove(frameId);
    });
    devTools.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      // A view has a process, and so a session, of its own; it waits for the scripts that it starts with.
      const session = pipe.session(sessionId);
      // Commands go out in the order of the calls, so what `connect` writes at once precedes the
      // command that lets the target run. Frames without a view are let run as well, or they would
      // stay paused.
      this.find(targetInfo.targetId)?.connect(pipe, session, targetInfo.targetId).catch(logUnlessEnded);
      session.tell('Runtime.runIfWaitingForDebugger');
    });
    devTools.tell('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'iframe' }],
    });
  }

  find(frameId: string): BrowserPage | undefined {
    return Array.from(this.#views.values()).find(view => view.frameId === frameId)?.page;
  }

  /** What the page's half asks for. */
  receive([key, action, ...values]: unknown[]): void {
    // A prevented attachment leaves no view, so later messages with its key end at the check
    // below.
    if (action === 'attach') this.#attach(key, attributesOf(values[0]));
    const view = this.#views.get(key);
    if (!view) return;
    if (action === 'navigate') this.#navigate(view, attributesOf(values[0]));
    if (action === 'send') view.page.send(String(values[0]), ...values.slice(1));
    if (action === 'openDevTools') view.page.openDevTools();
    if (action === 'closeDevTools') view.page.closeDevTools();
  }

  dispose(): void {
    for (const { frameId } of this.#views.values()) this.#remove(frameId);
  }

  #attach(key: unknown, attributes: Record<string, string>): void {
    const preload = URL.parse(attributes.preload ?? '');
    const preferences: EmbeddedViewPreferences = {
      preload: preload?.protocol === 'file:' ? fileURLToPath(preload) : undefined,
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
    };
    const event = new PreventableEvent();
    // Listeners get the very objects that are used below: a changed `preload`, `src` or
    // `httpreferrer` takes effect.
    this.#host.emit('will-attach-webview', event, preferences, attributes);
    if (event.defaultPrevented) return;

    const page = new BrowserPage(this.#context, { preload: preferences.preload, host: this.#host });
    const view = { frameId: this.#lastFrameId, page };
    this.#views.set(key, view);
    for (const event of ['dom-ready', 'did-finish-load', 'devtools-opened'] as const) {
      page.on(event, () => this.#host.tellView(key, event, page.id));
    }
    // Comes before the navigation, so that listeners can subscribe to the page before it loads
    // anything.
    this.#host.emit('did-attach-webview', {}, page);
    this.#navigate(view, attributes);
  }

  #navigate({ frameId, page }: View, { src = 'about:blank', httpreferrer }: Record<string, string>): void {
    // A `src` without a scheme, such as `page.html`, doesn't parse and becomes `about:blank`.
    page.requestedUrl = URL.parse(src)?.href ?? 'about:blank';
    this.#devTools.tell('Page.navigate', { frameId, url: page.requestedUrl, referrer: httpreferrer });
  }

  /**
   * Also called for frames that never were views, for which it does nothing.
   */
  #remove(frameId: string): void {
    for (const [key, view] of this.#views) {
      if (view.frameId !== frameId) continue;
      this.#views.delete(key);
      view.page.destroy();
    }
  }
}

function attributesOf(value: unknown): Record<string, string> {
  if (typeof value !== 'object' || value === null) return {};
  return Object.fromEntries(Object.entries(value).map(([name, text]) => [name, String(text)]));
}
