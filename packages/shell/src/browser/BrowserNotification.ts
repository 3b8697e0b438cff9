/*
 * Shows a notification through the companion and turns the companion's notices about it into a
 * `click` event. `show` subscribes before it calls, so that no early notice is missed; the
 * subscription ends with a `close` notice or with `close()`. Without a companion both methods do
 * nothing.
 */
import { EventEmitter } from 'node:events';
import type { DesktopNotification, DesktopNotificationOptions } from '../DesktopNotification.ts';
import type { Companion } from './Companion.ts';
import { logUnlessEnded } from './DevToolsSession.ts';

const EMPTY_ICON = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';

/** A desktop notification that the browser shows. */
export class BrowserNotification extends EventEmitter<{ click: [] }> implements DesktopNotification {
  static #lastId = 0;
  /**
   * All notifications hear the same companion event; the counted id lets each one pick out its own
   * notices.
   */
  readonly #id = `notification-${++BrowserNotification.#lastId}`;
  readonly #companion: Companion | undefined;
  readonly #options: DesktopNotificationOptions;
  /**
   * Kept as a field, so that `off` gets the very function that `on` got.
   */
  readonly #onNotice = (id: string, event: 'click' | 'close'): void => {
    if (id !== this.#id) return;
    if (event === 'click') this.emit('click');
    else this.#companion?.off('notification', this.#onNotice);
  };

  constructor(companion: Companion | undefined, options: DesktopNotificationOptions) {
    super();
    this.#companion = companion;
    this.#options = options;
  }

  show(): void {
    const { title, body = '', silent = false } = this.#options;
    this.#companion?.on('notification', this.#onNotice);
    const options = { type: 'basic', iconUrl: EMPTY_ICON, title, message: body, silent };
    this.#companion?.call('showNotification', this.#id, options).catch(logUnlessEnded);
  }

  close(): void {
    this.#companion?.off('notification', this.#onNotice);
    this.#companion?.call('closeNotification', this.#id).catch(logUnlessEnded);
  }
}
