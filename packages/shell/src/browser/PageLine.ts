import type { Protocol } from 'devtools-protocol';
import { decode, encode } from '../bridge/wire.ts';
import { type DevToolsSession, logUnlessEnded, SessionEnded } from './DevToolsSession.ts';

/** The name of the script context in which a page's bridge script runs; what the protocol adds to it reaches no other. */
const WORLD = 'velkor-bridge';
const BINDING = 'velkorTell';

/** The browser closes its pipe, and with it the window, when a single command has more bytes. */
const LARGEST_COMMAND = 100 * 1024 * 1024;
/** For more at once, the browser needs several times as long. */
const BUNDLE_SIZE = 128 * 1024;

export interface PageLineOptions {
  /** Runs in the page's own script context, before the page's scripts. */
  pageScript: string;
  /** Runs in the bridge's context; `tell` hands a text to `onMessage`. */
  bridgeScript: string;
  onMessage: (message: unknown[]) => void;
  /** Each new document has its own bridge, which has just started. */
  onBridgeStarted: () => void;
}

/** The messages between the main process and the bridge script of one page. */
export class PageLine {
  readonly #devTools: DevToolsSession;
  readonly #options: PageLineOptions;
  /** The bridge's script context in the current document. */
  #context: Protocol.Runtime.ExecutionContextId | undefined;
  /** How many bundles of messages are on their way to it. */
  #underway = { bundles: 0 };
  /** As code. */
  readonly #waiting: string[] = [];

  constructor(devTools: DevToolsSession, frameId: string, options: PageLineOptions) {
    this.#devTools = devTools;
    this.#options = options;
    devTools.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name !== WORLD || context.auxData?.frameId !== frameId) return;
      this.#context = context.id;
      this.#underway = { bundles: 0 };
      options.onBridgeStarted();
      this.#flush();
    });
    devTools.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      if (this.#context === executionContextId) this.#context = undefined;
    });
    devTools.on('Runtime.executionContextsCleared', () => {
      this.#context = undefined;
    });
    devTools.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      // A frame inside the page may have such a context too, but it doesn't speak for the page.
      if (name === BINDING && executionContextId === this.#context) options.onMessage(decode(payload));
    });
  }

  /** Call before the page loads its first document. */
  install(): void {
    const { pageScript, bridgeScript } = this.#options;
    this.#devTools.tell('Runtime.addBinding', { name: BINDING, executionContextName: WORLD });
    this.#devTools.tell('Runtime.enable');
    this.#devTools.tell('Page.addScriptToEvaluateOnNewDocument', { source: pageScript });
    this.#devTools.tell('Page.addScriptToEvaluateOnNewDocument', {
      worldName: WORLD,
      source: `{ const tell = ${BINDING}; ${bridgeScript}\n}`,
    });
  }

  /**
   * Messages arrive in order; those for a document that is still on its way wait for its bridge. Fails when one is too large to
   * arrive.
   */
  send(...message: unknown[]): void {
    const expression = toExpression(encode(message));
    // A character takes up to six bytes there. Counting them would hold up every larger piece of a log.
    const mayBeTooLarge = 6 * expression.length > LARGEST_COMMAND;
    if (mayBeTooLarge && Buffer.byteLength(JSON.stringify(expression)) > LARGEST_COMMAND) {
      throw new Error(`The page can't take ${Math.round(expression.length / 1e6)} MB at once`);
    }
    this.#waiting.push(expression);
    if (this.#waiting.length === 1) queueMicrotask(() => this.#flush());
  }

  /** Like `send`, but only while the page shows the document that it shows now. */
  toThisDocument(): (...message: unknown[]) => void {
    const context = this.#context;
    return (...message) => {
      if (this.#context === context) this.send(...message);
    };
  }

  /** Calls a function, given by its text, in the bridge's context. Only plain data goes in and out. */
  async run<Args extends unknown[], Result>(
    call: (...args: Args) => Result,
    ...args: Args
  ): Promise<Awaited<Result>> {
    if (this.#context === undefined) throw new SessionEnded('run');
    const { result, exceptionDetails } = await this.#devTools.send('Runtime.callFunctionOn', {
      executionContextId: this.#context,
      functionDeclaration: String(call),
      arguments: args.map(value => ({ value })),
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  /**
   * While the page takes a bundle of messages, the next one is on its way. What comes then goes together after them, as far as it
   * isn't too much, so that the user gets a turn between.
   */
  #flush(): void {
    const context = this.#context;
    const underway = this.#underway;
    if (context === undefined || underway.bundles === 2 || this.#waiting.length === 0) return;
    let size = 0;
    const next = this.#waiting.findIndex((message, index) => {
      size += message.length;
      return index > 0 && size > BUNDLE_SIZE;
    });
    const bundle = this.#waiting.splice(0, next < 0 ? this.#waiting.length : next);
    const expression = `velkorBridge.hear?.([${bundle.join()}])`;
    underway.bundles++;
    this.#devTools
      .send('Runtime.evaluate', { contextId: context, expression })
      .catch((error: unknown) => {
        // A document that has gone meanwhile has taken its listeners with it.
        if (this.#context === context) logUnlessEnded(error);
      })
      .finally(() => {
        underway.bundles--;
        this.#flush();
      });
    this.#flush();
  }
}

/** Condensed data is code that gives the same value, which spares the page a text to read. */
function toExpression(text: string): string {
  return text.startsWith('{') ? text : JSON.stringify(text);
}
