/*
 * Pairs each request with a later message through a counted id, kept in a map until the choice
 * comes or the request fails.
 */
import { unwrap } from '@velkor-desktop/core-api/bridge/envelope';
import { FILE_DIALOG_RESPONSE_CHANNEL, fileDialogs } from '@velkor-desktop/core-api/bridge/fileDialogs';
import type { BridgeHost } from '@velkor-desktop/shell/bridge/BridgeHost';

/** Asks for file dialogs. What the user chose comes in a message of its own, with the id of the request. */
export class FileDialogs {
  readonly #host: BridgeHost;
  readonly #pending = new Map<string, (choice: unknown) => void>();
  #nextId = 0;

  constructor(host: BridgeHost) {
    this.#host = host;
    host.on(FILE_DIALOG_RESPONSE_CHANNEL, (id, choice) => {
      // Ids are compared as strings, as `ask` stores them.
      const resolve = this.#pending.get(String(id));
      if (!resolve) {
        console.error('Got response for an unknown dialog id', id);
        return;
      }
      this.#pending.delete(String(id));
      resolve(choice);
    });
  }

  async ask(operation: keyof typeof fileDialogs.operations, options?: object): Promise<unknown> {
    const id = String(this.#nextId++);
    // Registered before the request goes out, since the choice could come before the reply.
    const choice = new Promise<unknown>(resolve => this.#pending.set(id, resolve));
    try {
      unwrap(await this.#host.invoke(fileDialogs.channel(operation), id, options));
    } catch (error: unknown) {
      // A refused request brings no choice, so its entry would stay for good.
      this.#pending.delete(id);
      throw error;
    }
    return choice;
  }
}
