/*
 * Holds one pick's fields and listeners and puts the pick on the page through a queue shared with
 * other questions. `show` asks the queue, which calls back when the page may display it; answers
 * come in through `confirmSelection` and `hide`. Both `hide` and `dispose` end the pick, but only
 * `hide` tells the listeners.
 */
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { CustomPickItem } from '@velkor-desktop/core-api/custom-pick';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { IconSource } from '@velkor-desktop/core-api/icon-source';
import type { Question, QuestionQueue } from './QuestionQueue.ts';

/** A choice of cards that an extension puts together. Its fields count from the next `show`. */
export class CustomPickImpl {
  title?: string;
  description?: string;
  icon?: IconSource;
  items: CustomPickItem[] = [];
  canSelectMany = false;
  hideItemSections = false;
  minHeight?: string;

  readonly #onDidConfirmSelection = new EventEmitter<number[]>();
  readonly onDidConfirmSelection = this.#onDidConfirmSelection.event;
  readonly #onDidHide = new EventEmitter();
  readonly onDidHide = this.#onDidHide.event;

  constructor(
    readonly id: number,
    private readonly apiSender: ApiSender,
    private readonly queue: QuestionQueue<Question>,
    private readonly forget: () => void,
  ) {}

  show(): void {
    // Copies the fields now, so that assignments made while the pick waits in the queue don't
    // alter it.
    const { id, title, description, icon, items, canSelectMany, hideItemSections, minHeight } = this;
    const pick = { id, title, description, icon, items, canSelectMany, hideItemSections, minHeight };
    this.queue.ask(id, {
      show: hasWaited => this.apiSender.send('showCustomPick:add', { ...pick, hasWaited }),
      dismiss: () => this.hide(),
    });
  }

  /** The pick can't be shown again. */
  hide(): void {
    this.#withdraw();
    // Must come before `dispose`, which removes the listeners.
    this.#onDidHide.fire();
    this.dispose();
  }

  confirmSelection(indexes: number[]): void {
    this.#onDidConfirmSelection.fire(indexes);
  }

  dispose(): void {
    this.#withdraw();
    this.#onDidConfirmSelection.dispose();
    this.#onDidHide.dispose();
    this.forget();
  }

  #withdraw(): void {
    // `hide` gets here twice, the second time through `dispose`; the check keeps it from
    // cancelling twice.
    if (!this.queue.get(this.id)) return;
    // Cancels before leaving the queue, because leaving lets the next question appear.
    this.apiSender.send('showCustomPick:cancel', this.id);
    this.queue.take(this.id);
  }
}
