/*
 * Routes what pages send by channel name: a request goes to one answerer and brings back its
 * result, a message goes to a set of listeners and brings back none. The two tables are separate,
 * so one name may be in both.
 */
import type { Page } from './Page.ts';
import type { MessageEvent, PageMessages } from './PageMessages.ts';

type Answer = Parameters<PageMessages['handle']>[1];
type Listener = Parameters<PageMessages['on']>[1];

/** Who answers which request, and who listens to which message. */
export class PageMessageTable implements PageMessages {
  readonly #answers = new Map<string, Answer>();
  readonly #listeners = new Map<string, Set<Listener>>();

  handle(channel: string, answer: Answer): void {
    // A second answerer would silently replace the first; remove that one before registering anew.
    if (this.#answers.has(channel)) throw new Error(`The requests on ${channel} are answered already`);
    this.#answers.set(channel, answer);
  }

  removeHandler(channel: string): void {
    this.#answers.delete(channel);
  }

  on(channel: string, listener: Listener): void {
    // Being a set, it calls a listener that was added twice only once, and one removal is enough.
    this.#listeners.set(channel, (this.#listeners.get(channel) ?? new Set()).add(listener));
  }

  removeListener(channel: string, listener: Listener): void {
    this.#listeners.get(channel)?.delete(listener);
  }

  /** A request of the page. */
  async invoke(sender: Page, channel: string, ...args: unknown[]): Promise<unknown> {
    const answer = this.#answers.get(channel);
    // As the method is async, the caller gets this as a rejected promise.
    if (!answer) throw new Error(`Nothing answers the requests on ${channel}`);
    return answer({ sender }, ...args);
  }

  /** A message of the page. */
  send(sender: Page, channel: string, ...args: unknown[]): void {
    const event: MessageEvent = { sender, reply: (name, ...reply) => sender.send(name, ...reply) };
    // A message that nobody listens to is dropped without an error.
    for (const listener of this.#listeners.get(channel) ?? []) listener(event, ...args);
  }
}
