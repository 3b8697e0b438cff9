/*
 * Shows open and save dialogs over the main window and delivers the choice in one of two ways.
 * `init` must have run and the window must have arrived before a dialog can be opened.
 * `openDialog` and `saveDialog` translate their options and the system's answer, while `#ask` does
 * what they share: it checks the window, waits for the dialog and either returns the choice or
 * sends it to the page under the response id.
 */
import { FILE_DIALOG_RESPONSE_CHANNEL } from '@velkor-desktop/core-api/bridge/fileDialogs';
import type { OpenDialogOptions, SaveDialogOptions } from '@velkor-desktop/core-api/file-dialog';
import { Uri } from '@velkor-desktop/core-api/uri';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { Window } from '@velkor-desktop/shell/Window';
import { inject, injectable } from 'inversify';
import { Host } from '../host/Host.ts';
import { isMac } from '../host/platform.ts';
import { ShellType } from '../host/ShellType.ts';
import { MainWindowDeferred } from '../window/MainWindowDeferred.ts';

/** Opens the system's own file dialogs over the main window. */
@injectable()
export class DialogRegistry {
  /**
   * Undefined until the window's promise resolves, and for good if it fails.
   */
  #mainWindow: Window | undefined;

  constructor(
    @inject(MainWindowDeferred) private readonly mainWindowDeferred: MainWindowDeferred,
    @inject(ShellType) private readonly shell: Pick<Shell, 'dialogs'>,
    @inject(Host) private readonly host: Host,
  ) {}

  init(): void {
    // Doesn't wait: `init` returns at once, and a failure is logged here instead of being left
    // unhandled.
    this.mainWindowDeferred.promise.then(
      window => {
        this.#mainWindow = window;
      },
      (error: unknown) => console.error('Error getting main window', error),
    );
  }

  /** Answers the chosen paths; nothing when the user cancelled. With a response id that goes to the page instead. */
  openDialog(options: OpenDialogOptions = {}, responseId?: string): Promise<string[] | undefined> {
    return this.#ask(responseId, async window => {
      const { selectors = ['openFile'], openLabel } = options;
      // Callers that name no selectors can pick files only. On macOS `noResolveAliases` is added
      // in a new array, so the caller's own list isn't changed.
      const { canceled, filePaths } = await this.shell.dialogs.showOpenDialog(window, {
        ...commonOptions(options),
        buttonLabel: openLabel,
        properties: isMac(this.host) ? [...selectors, 'noResolveAliases'] : selectors,
      });
      // An empty selection counts as cancelled, so callers never get an empty array.
      return canceled || filePaths.length === 0 ? undefined : filePaths;
    });
  }

  /** Answers where to save; nothing when the user cancelled. With a response id that goes to the page instead. */
  saveDialog(options: SaveDialogOptions = {}, responseId?: string): Promise<Uri | undefined> {
    return this.#ask(responseId, async window => {
      const { canceled, filePath } = await this.shell.dialogs.showSaveDialog(window, {
        ...commonOptions(options),
        buttonLabel: options.saveLabel,
        properties: ['showOverwriteConfirmation'],
      });
      // An empty path is treated like a cancelled dialog, before it could become a `Uri`.
      return canceled || !filePath ? undefined : Uri.file(filePath);
    });
  }

  /**
   * Rejects when there is no usable window, and also when the dialog itself fails; in neither case
   * is anything sent to the page. A cancelled dialog is sent, with undefined as the choice, so
   * that the page learns of it.
   */
  async #ask<Choice>(
    responseId: string | undefined,
    show: (window: Window) => Promise<Choice>,
  ): Promise<Choice | undefined> {
    // Kept in a constant so that the dialog, the later check and the answer all concern the same
    // window.
    const window = this.#mainWindow;
    if (!window || window.isDestroyed()) throw new Error('Browser window is not available');
    const choice = await show(window);
    if (responseId === undefined) return choice;
    // The window may have gone while the dialog was open.
    if (!window.isDestroyed()) window.webContents.send(FILE_DIALOG_RESPONSE_CHANNEL, responseId, choice);
    // The choice went to the page, so the direct caller gets nothing, even if the user chose
    // something.
    return undefined;
  }
}

function commonOptions({ title, filters, defaultUri }: OpenDialogOptions | SaveDialogOptions) {
  // Only a `file` address has a path that the dialog can start from: `/images` is passed on, while
  // an `https` address leaves the starting place to the system.
  const defaultPath = defaultUri?.scheme === 'file' ? defaultUri.fsPath : undefined;
  return { title, message: title, filters, defaultPath };
}
