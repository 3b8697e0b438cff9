/*
 * Remembers the developer tools page of a webview under the webview's page id, so that it can
 * still be closed when the webview itself can't be found.
 */
import type { Page } from '@velkor-desktop/shell/Page';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { ShellType } from '../host/ShellType.ts';

/** Closes the developer tools of a webview when it goes: they would stay, with nothing to show. */
@injectable()
export class DevToolsManager {
  readonly #devTools = new Map<number, Page>();

  constructor(@inject(ShellType) private readonly shell: Pick<Shell, 'pages'>) {}

  registerDevTools(pageId: number): void {
    const devTools = this.shell.pages.fromId(pageId)?.devToolsWebContents;
    // Without open tools nothing is stored, and a later cleanup does nothing.
    if (devTools && !devTools.isDestroyed()) this.#devTools.set(pageId, devTools);
  }

  cleanupDevTools(pageId: number): void {
    const devTools = this.#devTools.get(pageId);
    // Forgotten before closing, so a second cleanup for the same id has no effect.
    this.#devTools.delete(pageId);
    if (!devTools || devTools.isDestroyed()) return;
    const view = this.shell.pages.fromId(pageId);
    // A living webview closes its own tools; otherwise the remembered page is closed directly.
    if (view && !view.isDestroyed() && view.isDevToolsOpened()) view.closeDevTools();
    else devTools.close();
  }
}
