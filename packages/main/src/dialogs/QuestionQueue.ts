import type { ApiSender } from '@velkor-desktop/core-api/api-sender';

export interface Question {
  /** @param hasWaited it comes up because another one has gone, not because of what the user has just done */
  show(hasWaited?: boolean): void;
  dismiss(): void;
}

/** The questions of one kind, by id. The page shows one at a time: each comes up when the one before it has gone. */
export class QuestionQueue<Asked extends Question> {
  readonly #open = new Map<number, Asked>();
  readonly #waiting = new Map<number, Asked>();

  constructor(apiSender: Pick<ApiSender, 'onDidReloadPage'>) {
    apiSender.onDidReloadPage(() => {
      for (const question of [...this.#open.values()]) question.dismiss();
    });
  }

  /** @param isUrgent it belongs to what the user does in the open question, and is shown over that */
  ask(id: number, question: Asked, isUrgent = false): void {
    if (this.#open.size > 0 && !this.#open.has(id) && !isUrgent) {
      this.#waiting.set(id, question);
      return;
    }
    this.#open.set(id, question);
    question.show();
  }

  get(id: number): Asked | undefined {
    return this.#open.get(id) ?? this.#waiting.get(id);
  }

  /** It has been answered, or is withdrawn. */
  take(id: number): Asked | undefined {
    const question = this.get(id);
    this.#waiting.delete(id);
    if (this.#open.delete(id) && this.#open.size === 0) this.#showNext();
    return question;
  }

  #showNext(): void {
    const [next] = this.#waiting;
    if (!next) return;
    const [id, question] = next;
    this.#waiting.delete(id);
    this.#open.set(id, question);
    question.show(true);
  }
}
