import type { Readable, Writable } from 'node:stream';
import { type Answer, DevToolsSession, type WriteCommand } from './DevToolsSession.ts';

interface Notice {
  id?: undefined;
  method: string;
  params: { sessionId?: string };
}

/** Speaks with a browser over its debugging pipe: JSON texts that end with a zero byte. */
export class DevToolsPipe {
  readonly browser: DevToolsSession;
  readonly #sessions = new Map<string, DevToolsSession>();
  readonly #write: WriteCommand;

  constructor(input: Writable, output: Readable) {
    this.#write = command => input.write(`${JSON.stringify(command)}\0`);
    this.browser = new DevToolsSession(this.#write);
    // The browser may end while something is being written; its end is noticed below.
    input.on('error', () => {});
    output.on('close', () => this.#close());

    let unfinished: string[] = [];
    output.setEncoding('utf-8').on('data', (chunk: string) => {
      const [first = '', ...rest] = chunk.split('\0');
      unfinished.push(first);
      for (const next of rest) {
        this.#receive(unfinished.join(''));
        unfinished = [next];
      }
    });
  }

  /** The session of a page that the browser has attached, under the id that it gave. */
  session(id: string): DevToolsSession {
    const session = this.#sessions.get(id) ?? new DevToolsSession(this.#write, id);
    this.#sessions.set(id, session);
    return session;
  }

  #receive(text: string): void {
    const message: (Answer | Notice) & { sessionId?: string } = JSON.parse(text);
    const session = message.sessionId ? this.#sessions.get(message.sessionId) : this.browser;
    if (!session) return;
    if (message.id !== undefined) {
      session.settle(message);
      return;
    }
    if (message.method === 'Target.detachedFromTarget' && message.params.sessionId) {
      this.#sessions.get(message.params.sessionId)?.detach(false);
      this.#sessions.delete(message.params.sessionId);
    }
    try {
      Reflect.apply(session.emit, session, [message.method, message.params]);
    } catch (error: unknown) {
      // Thrown on, it would cut off the messages that have come with this one.
      console.error(`A listener to ${message.method} failed`, error);
    }
  }

  #close(): void {
    for (const session of [...this.#sessions.values(), this.browser]) session.detach(true);
    this.#sessions.clear();
  }
}
