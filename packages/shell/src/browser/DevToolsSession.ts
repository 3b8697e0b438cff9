import { EventEmitter } from 'node:events';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.d.ts';

type Commands = ProtocolMapping.Commands;
type Method = keyof Commands;

/** Writes one command; the answer arrives at `settle`. */
export type WriteCommand = (command: {
  id: number;
  method: string;
  params: unknown;
  sessionId: string | undefined;
}) => void;

export interface Answer {
  id: number;
  result: never;
  error?: { message: string };
}

type SessionEvents = ProtocolMapping.Events & {
  /** The page has been closed, or lost with the whole browser. */
  detached: [isBrowserLost: boolean];
};

/** The line to one page, or to the browser itself. Its events are those of the protocol, and `detached`. */
export class DevToolsSession extends EventEmitter<SessionEvents> {
  static #lastId = 0;
  readonly #pending = new Map<
    number,
    { method: string; resolve: (result: never) => void; reject: (error: Error) => void }
  >();
  readonly #write: WriteCommand;
  readonly #id: string | undefined;
  #isDetached = false;

  constructor(write: WriteCommand, id?: string) {
    super();
    this.#write = write;
    this.#id = id;
    this.setMaxListeners(0);
  }

  /** Commands reach the browser in the order of these calls; there is no need to wait for each. */
  send<Name extends Method>(
    method: Name,
    ...params: Commands[Name]['paramsType']
  ): Promise<Commands[Name]['returnType']> {
    return new Promise((resolve, reject) => {
      if (this.#isDetached) return reject(new SessionEnded(method));
      const id = ++DevToolsSession.#lastId;
      this.#pending.set(id, { method, resolve, reject });
      this.#write({ id, method, params: params[0] ?? {}, sessionId: this.#id });
    });
  }

  /** For commands whose answer says nothing. That the page has gone meanwhile is no failure. */
  tell<Name extends Method>(method: Name, ...params: Commands[Name]['paramsType']): void {
    this.send(method, ...params).catch(logUnlessEnded);
  }

  settle({ id, result, error }: Answer): void {
    const command = this.#pending.get(id);
    this.#pending.delete(id);
    if (!command) return;
    if (!error) {
      command.resolve(result);
      return;
    }
    // The browser may say so before it announces the end of the session.
    const isGone = /closed|crashed|detached|destroyed|Session with given id not found/i.test(error.message);
    command.reject(
      isGone ? new SessionEnded(command.method) : new Error(`${command.method}: ${error.message}`),
    );
  }

  detach(isBrowserLost: boolean): void {
    if (this.#isDetached) return;
    this.#isDetached = true;
    for (const { method, reject } of this.#pending.values()) reject(new SessionEnded(method));
    this.#pending.clear();
    this.emit('detached', isBrowserLost);
  }
}

/** The page, or the browser, has gone before it answered. */
export class SessionEnded extends Error {
  override readonly name = 'SessionEnded';

  constructor(method: string) {
    super(`${method}: the page has been closed`);
  }
}

/** For failures that nobody waits for. That the page has gone meanwhile is none. */
export function logUnlessEnded(error: unknown): void {
  if (!(error instanceof SessionEnded)) console.error(error);
}
