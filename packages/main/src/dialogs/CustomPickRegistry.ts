/*
 * Creates picks with their own ids and routes the page's answers to them by id. All picks share
 * one queue, and each removes itself from the map when it is disposed.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { inject, injectable, preDestroy } from 'inversify';
import { CustomPickImpl } from './CustomPickImpl.ts';
import { type Question, QuestionQueue } from './QuestionQueue.ts';

/** Makes the custom picks of extensions, and brings them the page's answers. */
@injectable()
export class CustomPickRegistry {
  readonly #picks = new Map<number, CustomPickImpl>();
  readonly #queue: QuestionQueue<Question>;
  #lastId = 0;

  constructor(@inject(ApiSenderType) private readonly apiSender: ApiSender) {
    this.#queue = new QuestionQueue(apiSender);
  }

  createCustomPick(): CustomPickImpl {
    // Counts up from 1 and never reuses an id, so a late answer can't reach a newer pick.
    const id = ++this.#lastId;
    const pick = new CustomPickImpl(id, this.apiSender, this.#queue, () => this.#picks.delete(id));
    this.#picks.set(id, pick);
    return pick;
  }

  onConfirmSelection(id: number, indexes: number[]): void {
    // An answer for a pick that is already gone is ignored.
    this.#picks.get(id)?.confirmSelection(indexes);
  }

  onClose(id: number): void {
    this.#picks.get(id)?.hide();
  }

  removeEntry(id: number): void {
    this.#picks.get(id)?.dispose();
  }

  @preDestroy()
  dispose(): void {
    // Each pick deletes its own entry during the loop, which a `Map` allows while it is iterated.
    for (const pick of this.#picks.values()) pick.dispose();
  }
}
