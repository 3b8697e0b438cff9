/*
 * Turns questions from extensions into messages to the page, and the page's answers back into
 * settled promises. Each question gets an id and enters the queue of its kind, which decides when
 * it is shown. Callbacks and list items stay here in the pending entry, and the page refers to
 * them by id and index. An answer, a cancelled token or a page reload takes the entry out of its
 * queue, which lets the next one come up.
 */
import type {
  InputBoxOptions,
  InputBoxValidation,
  QuickPickItem,
  QuickPickOptions,
} from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { inject, injectable } from 'inversify';
import { raceWithCancellation } from '../async/raceWithCancellation.ts';
import { type Question, QuestionQueue } from './QuestionQueue.ts';

/**
 * Holds the whole options, so that validate can still reach the extension's callback by id.
 */
interface PendingInputBox extends Question {
  options: InputBoxOptions;
  resolve(value: string | undefined): void;
  reject(error: Error): void;
}

/**
 * The item type is hidden inside the two closures, so picks with different kinds of items fit in
 * one queue.
 */
interface PendingQuickPick extends Question {
  select(indexes: number[] | undefined): void;
  highlight(index: number): unknown;
}

/** Lets the page ask the user for a text, or for a choice from a list. */
@injectable()
export class InputQuickPickRegistry {
  // Two queues, since the extension whose list is open may ask for a text meanwhile.
  readonly #inputBoxes: QuestionQueue<PendingInputBox>;
  readonly #quickPicks: QuestionQueue<PendingQuickPick>;
  /**
   * Shared by both queues, so an id is never used for a box and a pick alike. The first one given
   * out is 1.
   */
  #lastId = 0;

  constructor(@inject(ApiSenderType) private readonly apiSender: ApiSender) {
    this.#inputBoxes = new QuestionQueue(apiSender);
    this.#quickPicks = new QuestionQueue(apiSender);
  }

  /** Resolves with the text; with nothing when the user dismissed the box. */
  showInputBox(options: InputBoxOptions = {}, token?: CancellationToken): Promise<string | undefined> {
    const id = ++this.#lastId;
    const { validateInput, ...box } = options;
    const answer = new Promise<string | undefined>((resolve, reject) => {
      this.#inputBoxes.ask(id, {
        options,
        resolve,
        reject,
        show: hasWaited =>
          this.apiSender.send('showInputBox:add', {
            ...box,
            id,
            hasWaited,
            validate: validateInput !== undefined,
          }),
        // With neither value nor error this resolves with undefined, just as when the user
        // dismisses the box.
        dismiss: () => this.onInputBoxValueEntered(id),
      });
    });
    // The cancel message must go out before the entry is taken: taking it may show the next box at
    // once, whose message would otherwise come first.
    return raceWithCancellation(answer, token, () => {
      this.apiSender.send('showInputBox:cancel', id);
      this.#inputBoxes.take(id);
      return new Error('Input has been cancelled');
    });
  }

  /** The page's answer to an input box. */
  onInputBoxValueEntered(id: number, value?: string, error?: string): void {
    // An id that is unknown or already answered gives undefined, so a second answer has no effect.
    const box = this.#inputBoxes.take(id);
    if (error) box?.reject(new Error(error));
    else box?.resolve(value);
  }

  /**
   * Undefined means that the text is valid, but also that the box is gone or has no validator.
   * Being async, it turns an error thrown by the validator into a rejection.
   */
  async validate(id: number, value: string): Promise<InputBoxValidation> {
    return this.#inputBoxes.get(id)?.options.validateInput?.(value);
  }

  /** Resolves with what the user chose; with nothing when the user dismissed the pick. */
  showQuickPick<Item extends string | QuickPickItem>(
    items: readonly Item[] | PromiseLike<readonly Item[]>,
    options: QuickPickOptions<Item> & { canPickMany: true },
    token?: CancellationToken,
  ): Promise<Item[] | undefined>;
  showQuickPick<Item extends string | QuickPickItem>(
    items: readonly Item[] | PromiseLike<readonly Item[]>,
    options?: QuickPickOptions<Item>,
    token?: CancellationToken,
  ): Promise<Item | undefined>;
  async showQuickPick<Item extends string | QuickPickItem>(
    items: readonly Item[] | PromiseLike<readonly Item[]>,
    options: QuickPickOptions<Item> = {},
    token?: CancellationToken,
  ): Promise<Item | Item[] | undefined> {
    // Taken before the list is awaited, so ids follow the order of the calls and not the order in
    // which lists arrive.
    const id = ++this.#lastId;
    const cancelled = (): Error => new Error('QuickPick has been cancelled');
    // While the list is pending nothing has been sent or queued, so cancelling needs only the
    // error. The second race below covers the time after that.
    const list = 'then' in items ? await raceWithCancellation(items, token, cancelled) : items;
    const { onDidSelectItem, ...pick } = options;
    const answer = new Promise<Item | Item[] | undefined>((resolve, reject) => {
      this.#quickPicks.ask(id, {
        select: indexes => {
          // An index outside the list is dropped: of three items, [1, 7] leaves just the second.
          // Undefined indexes stay undefined, which marks a dismissal.
          const chosen = indexes?.flatMap(index => list[index] ?? []);
          if (!chosen || options.canPickMany) resolve(chosen);
          else if (chosen.length > 0) resolve(chosen[0]);
          else reject(new Error('no item'));
        },
        highlight: index => options.onDidSelectItem?.(list[index]),
        show: hasWaited =>
          this.apiSender.send('showQuickPick:add', {
            ...pick,
            id,
            hasWaited,
            items: [...list],
            onSelectCallback: onDidSelectItem !== undefined,
          }),
        dismiss: () => this.onQuickPickValuesSelected(id),
      });
    });
    return raceWithCancellation(answer, token, () => {
      this.apiSender.send('showQuickPick:cancel', id);
      this.#quickPicks.take(id);
      return cancelled();
    });
  }

  /** The page's answer to a quick pick. */
  onQuickPickValuesSelected(id: number, indexes?: number[]): void {
    // The entry is taken first, so the next waiting pick is already on its way to the page when
    // this one settles.
    this.#quickPicks.take(id)?.select(indexes);
  }

  onDidSelectQuickPickItem(id: number, index: number): unknown {
    // Looks the pick up without taking it, since it stays open while the highlight moves.
    return this.#quickPicks.get(id)?.highlight(index);
  }
}
