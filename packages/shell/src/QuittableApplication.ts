import { EventEmitter } from 'node:events';
import type { ApplicationEvents } from './Application.ts';
import { PreventableEvent } from './PreventableEvent.ts';
import type { Window } from './Window.ts';

/** An application that asks everyone who may hold its quit, in the order that Electron has. */
export abstract class QuittableApplication extends EventEmitter<ApplicationEvents> {
  #isAsking = false;
  #hasEnded = false;

  protected abstract windows(): Window[];
  /** Everybody agreed, and the windows are closed. */
  protected abstract end(): void;

  quit(): void {
    // A listener that closes the last window asks for what is under way.
    if (this.#isAsking || this.#hasEnded) return;
    this.#isAsking = true;
    this.#hasEnded = this.#mayEnd();
    this.#isAsking = false;
    if (this.#hasEnded) this.end();
  }

  /** Call after a window has gone. */
  windowClosed(): void {
    if (this.windows().length > 0 || this.#isAsking || this.#hasEnded) return;
    if (!this.emit('window-all-closed')) this.quit();
  }

  #mayEnd(): boolean {
    const request = new PreventableEvent();
    this.emit('before-quit', request);
    if (request.defaultPrevented) return false;

    for (const window of this.windows()) {
      window.close();
      if (!window.isDestroyed()) return false;
    }

    const end = new PreventableEvent();
    this.emit('will-quit', end);
    return !end.defaultPrevented;
  }
}
