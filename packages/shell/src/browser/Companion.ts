/*
 * Generates a browser extension on disk, loads it over the debugging pipe and talks to its service
 * worker. Commands go out as JavaScript expressions evaluated in the worker, and news comes back
 * through a binding as JSON that is re-emitted as typed events. Calls wait for the worker's
 * "ready" message, so they may be made right after construction. Clipboard access goes through a
 * separate extension page, opened on first use.
 */
import { EventEmitter } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type BrowserWindowState, type CompanionCalls, companionWorker } from './companionWorker.ts';
import type { DevToolsPipe } from './DevToolsPipe.ts';
import type { DevToolsSession } from './DevToolsSession.ts';

const BINDING = 'tell';
const CLIPBOARD_PAGE = 'clipboard.html';

const manifest = {
  manifest_version: 3,
  name: 'Window companion',
  version: '1',
  background: { service_worker: 'worker.js' },
  permissions: ['offscreen', 'clipboardRead', 'clipboardWrite', 'notifications'],
};

/**
 * Each payload from the worker is a JSON array of the event name and its arguments: '["zoom",1.5]'
 * becomes emit('zoom', 1.5).
 */
export type CompanionEvents = {
  ready: [];
  window: [state: BrowserWindowState];
  zoom: [factor: number];
  notification: [id: string, event: 'click' | 'close'];
};

/**
 * A small browser extension for what the debugging protocol lacks: notices of moved windows, zoom, the clipboard and
 * notifications.
 */
export class Companion extends EventEmitter<CompanionEvents> {
  readonly #pipe: DevToolsPipe;
  readonly #worker: Promise<DevToolsSession>;
  #clipboard: Promise<DevToolsSession> | undefined;

  constructor(pipe: DevToolsPipe, folder: string) {
    super();
    this.#pipe = pipe;
    // #load uses #pipe, so that field has to be set first.
    this.#worker = this.#load(folder);
    // Each notification that is shown listens.
    this.setMaxListeners(0);
    // Handles the rejection even if nobody makes a call; later calls still fail with the same
    // error.
    this.#worker.catch((error: unknown) => console.error('The window companion did not start', error));
  }

  async call<Name extends keyof CompanionCalls>(
    name: Name,
    ...args: Parameters<CompanionCalls[Name]>
  ): Promise<void> {
    const list = args.map(value => JSON.stringify(value)).join();
    await evaluate(await this.#worker, `companion.${name}(${list})`);
  }

  async writeText(text: string): Promise<void> {
    await evaluate(
      await this.#openClipboard(),
      `(() => { field.value = ${JSON.stringify(text)}; field.select(); document.execCommand('copy'); })()`,
    );
  }

  /**
   * Emptying the field first keeps text from an earlier call out of the result when nothing is
   * pasted.
   */
  async readText(): Promise<string> {
    const text = await evaluate(
      await this.#openClipboard(),
      `(() => { field.value = ''; field.focus(); document.execCommand('paste'); return field.value; })()`,
    );
    return String(text);
  }

  async #load(folder: string): Promise<DevToolsSession> {
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'manifest.json'), JSON.stringify(manifest));
    // The function is written out as source text, so companionWorker can't use imports or
    // variables from its own module.
    writeFileSync(
      join(folder, 'worker.js'),
      `globalThis.companion = (${companionWorker})(${BINDING}); ${BINDING}('["ready"]');`,
    );
    writeFileSync(join(folder, CLIPBOARD_PAGE), '<!doctype html><textarea id="field"></textarea>');

    const { browser } = this.#pipe;
    const started = Promise.withResolvers<DevToolsSession>();
    // Listens before the extension is loaded, or the worker's attachment could be missed.
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (targetInfo.type !== 'service_worker') return;
      const worker = this.#pipe.session(sessionId);
      // Pages can have workers, too, which wait for the debugger as well.
      if (!targetInfo.url.startsWith('chrome-extension:')) {
        worker.tell('Runtime.runIfWaitingForDebugger');
        return;
      }
      worker.on('Runtime.bindingCalled', ({ payload }) =>
        Reflect.apply(this.emit, this, JSON.parse(payload)),
      );
      // The worker is still paused here: its script calls the binding as it ends, so the binding
      // must exist before it runs on.
      worker.tell('Runtime.enable');
      worker.tell('Runtime.addBinding', { name: BINDING });
      worker.tell('Runtime.runIfWaitingForDebugger');
      this.once('ready', () => started.resolve(worker));
    });
    await browser.send('Extensions.loadUnpacked', { path: folder });
    return started.promise;
  }

  #openClipboard(): Promise<DevToolsSession> {
    // Keeping the promise rather than the session lets simultaneous first calls share one page.
    this.#clipboard ??= (async () => {
      await this.call('openClipboard');
      // The empty filter entry matches targets of every type.
      const { targetInfos } = await this.#pipe.browser.send('Target.getTargets', { filter: [{}] });
      const target = targetInfos.find(({ url }) => url.endsWith(`/${CLIPBOARD_PAGE}`));
      if (!target) throw new Error('The browser gives no access to the clipboard');
      const { sessionId } = await this.#pipe.browser.send('Target.attachToTarget', {
        targetId: target.targetId,
        flatten: true,
      });
      return this.#pipe.session(sessionId);
    })();
    return this.#clipboard;
  }
}

async function evaluate(session: DevToolsSession, expression: string): Promise<unknown> {
  const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    returnByValue: true,
  });
  // An exception in the evaluated code arrives as part of a successful reply, so it is turned into
  // a rejection here.
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  return result.value;
}
