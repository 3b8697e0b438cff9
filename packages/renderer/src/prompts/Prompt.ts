import type { QuestionRequest } from '@velkor-desktop/core-api/question';

/** A question to the user, whose answer someone waits for. There is one answer. */
export abstract class Prompt<Request extends QuestionRequest, Answer> {
  #isAnswered = false;

  /** @param name the accessible name of the dialog that shows it */
  constructor(
    readonly request: Request,
    readonly name: string,
    private readonly close: () => void,
  ) {}

  abstract handleKey(event: KeyboardEvent): void;

  /** Without an answer, the user wants no part of it. */
  protected abstract send(answer?: Answer): Promise<void>;

  /** The user presses Escape, or beside the dialog. */
  dismiss(): void {
    void this.answer();
  }

  protected async answer(answer?: Answer): Promise<void> {
    if (this.#isAnswered) return;
    this.#isAnswered = true;
    this.close();
    try {
      await this.send(answer);
    } catch (error: unknown) {
      console.error(`Unable to answer "${this.name}"`, error);
    }
  }
}
