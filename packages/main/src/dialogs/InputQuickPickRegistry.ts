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

interface PendingInputBox {
  options: InputBoxOptions;
  resolve(value: string | undefined): void;
  reject(error: Error): void;
}

interface PendingQuickPick {
  select(indexes: number[] | undefined): void;
  highlight(index: number): unknown;
}

/** Lets the page ask the user for a text, or for a choice from a list. */
@injectable()
export class InputQuickPickRegistry {
  readonly #inputBoxes = new Map<number, PendingInputBox>();
  readonly #quickPicks = new Map<number, PendingQuickPick>();
  #lastId = 0;

  constructor(@inject(ApiSenderType) private readonly apiSender: ApiSender) {}

  /** Resolves with the text; with nothing when the user dismissed the box. */
  showInputBox(options: InputBoxOptions = {}, token?: CancellationToken): Promise<string | undefined> {
    const id = ++this.#lastId;
    const { validateInput, ...box } = options;
    const answer = new Promise<string | undefined>((resolve, reject) => {
      this.#inputBoxes.set(id, { options, resolve, reject });
      this.apiSender.send('showInputBox:add', { ...box, id, validate: validateInput !== undefined });
    });
    return raceWithCancellation(answer, token, () => {
      this.#inputBoxes.delete(id);
      this.apiSender.send('showInputBox:cancel', id);
      return new Error('Input has been cancelled');
    });
  }

  /** The page's answer to an input box. */
  onInputBoxValueEntered(id: number, value?: string, error?: string): void {
    const box = this.#inputBoxes.get(id);
    this.#inputBoxes.delete(id);
    if (error) box?.reject(new Error(error));
    else box?.resolve(value);
  }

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
    const id = ++this.#lastId;
    const cancelled = (): Error => new Error('QuickPick has been cancelled');
    const list = 'then' in items ? await raceWithCancellation(items, token, cancelled) : items;
    const answer = new Promise<Item | Item[] | undefined>((resolve, reject) => {
      this.#quickPicks.set(id, {
        select: indexes => {
          const chosen = indexes?.flatMap(index => list[index] ?? []);
          if (!chosen || options.canPickMany) resolve(chosen);
          else if (chosen.length > 0) resolve(chosen[0]);
          else reject(new Error('no item'));
        },
        highlight: index => options.onDidSelectItem?.(list[index]),
      });
      const { onDidSelectItem, ...pick } = options;
      this.apiSender.send('showQuickPick:add', {
        ...pick,
        id,
        items: [...list],
        onSelectCallback: onDidSelectItem !== undefined,
      });
    });
    return raceWithCancellation(answer, token, () => {
      this.#quickPicks.delete(id);
      this.apiSender.send('showQuickPick:cancel', id);
      return cancelled();
    });
  }

  /** The page's answer to a quick pick. */
  onQuickPickValuesSelected(id: number, indexes?: number[]): void {
    const pick = this.#quickPicks.get(id);
    this.#quickPicks.delete(id);
    pick?.select(indexes);
  }

  onDidSelectQuickPickItem(id: number, index: number): unknown {
    return this.#quickPicks.get(id)?.highlight(index);
  }
}
