/*
 * Ties the main window to the application's life: onReady() creates it and starts listening for
 * activation, and dispose() stops that. Each window obtained is passed to `resolve`, on activation
 * too. A failure at the start reaches the caller, whereas one during activation is only logged.
 */
import type { Application } from '@velkor-desktop/shell/Application';
import type { Window } from '@velkor-desktop/shell/Window';
import type { Host } from '../host/Host.ts';
import { isMac } from '../host/platform.ts';
import type { AppPlugin } from './AppPlugin.ts';
import type { MainWindow } from './MainWindow.ts';

/** Opens the main window once the shell is ready, and again when the user chooses the running application. */
export class WindowPlugin implements AppPlugin {
  /**
   * Kept in a field because removeListener() needs the very function that on() was given.
   */
  readonly #onActivate = (_event: unknown, hasVisibleWindows: boolean): void =>
    void this.#activate(hasVisibleWindows);

  constructor(
    private readonly app: Application,
    private readonly host: Host,
    private readonly mainWindow: MainWindow,
    private readonly resolve: (window: Window) => void,
  ) {}

  async onReady(): Promise<void> {
    this.app.on('activate', this.#onActivate);
    try {
      this.resolve(await this.mainWindow.getOrCreate());
    } catch (error: unknown) {
      console.error('Error creating window', error);
      throw error;
    }
  }

  /** The window doesn't come again while the application ends. */
  dispose(): void {
    this.app.removeListener('activate', this.#onActivate);
  }

  async #activate(hasVisibleWindows: boolean): Promise<void> {
    try {
      this.resolve(await this.mainWindow.getOrCreate());
    } catch (error: unknown) {
      // Nobody awaits an activation, so an error that left this method would become an unhandled
      // rejection.
      console.log('Error creating window', error);
    }
    // Only macOS goes on to restore, when no window is visible or when the visible one is about to
    // hide.
    if (!isMac(this.host) || (hasVisibleWindows && !this.mainWindow.isAboutToHide)) return;
    try {
      this.mainWindow.restore();
    } catch (error: unknown) {
      console.error('Error restoring window', error);
    }
  }
}
