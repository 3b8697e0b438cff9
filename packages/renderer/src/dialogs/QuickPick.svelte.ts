/*
 * Holds the state of a pick list: the rows, the filter, the highlighted row and the check marks.
 * Keys and clicks change it, and `confirm` turns it into the answer. Two kinds of numbers must be
 * kept apart: an index counts the shown rows and shifts with the filter, a position counts the
 * whole list and is what gets sent.
 */
import type { QuickPickRequest } from '@velkor-desktop/core-api/quick-pick';
import { SvelteSet } from 'svelte/reactivity';
import { stepInList } from '../inputs/stepInList.ts';
import { Prompt } from './Prompt.ts';

export interface QuickPickRow {
  value: string;
  description: string;
  detail: string;
  /** In the list of whoever asked. */
  position: number;
}

/** Lets the user choose one of a list, or several. */
export class QuickPick extends Prompt<QuickPickRequest, number[]> {
  readonly rows: readonly QuickPickRow[];
  /** The positions of the rows with a check mark. */
  readonly checked = new SvelteSet<number>();
  filter = $state('');
  /** Among the shown rows. */
  highlighted = $state(0);
  readonly shownRows = $derived.by(() => {
    const text = this.filter.toLowerCase();
    return this.rows.filter(({ value }) => value.toLowerCase().includes(text));
  });

  constructor(request: QuickPickRequest, close: () => void) {
    super(request, request.title || request.placeHolder || 'Quick pick', close);
    this.rows = request.items.map((item, position) => {
      const { label = '', description = '', detail = '' } = typeof item === 'string' ? { label: item } : item;
      return { value: label, description, detail, position };
    });
    // The first row is highlighted from the start, so whoever asked hears of it at once.
    if (this.rows.length > 0) this.#reportHighlight();
  }

  edit(filter: string): void {
    this.filter = filter;
    // The old index may now mean another row or none, so the highlight returns to the first.
    this.#highlight(0);
  }

  handleKey(event: KeyboardEvent): void {
    switch (event.key) {
      case 'Enter':
        this.confirm();
        break;
      case 'ArrowDown':
      case 'ArrowUp':
        this.#highlight(
          stepInList(this.highlighted, event.key === 'ArrowDown' ? 1 : -1, this.shownRows.length),
        );
        break;
      case ' ':
        // Returns before `preventDefault`, so that the space can be typed into the filter.
        if (!this.request.canPickMany) return;
        this.#toggle(this.highlighted);
        break;
      default:
        return;
    }
    // Enter, too, would else press the button that gets the focus back.
    event.preventDefault();
  }

  /** A click on a shown row. */
  choose(index: number): void {
    this.highlighted = index;
    if (!this.request.canPickMany) {
      this.confirm();
      return;
    }
    this.#toggle(index);
    // No row stays highlighted after a click on a check mark.
    this.highlighted = -1;
  }

  confirm(): void {
    const chosen = this.#highlightedPosition;
    const single = chosen < 0 ? [] : [chosen];
    // Marks on rows that the filter hides count too. The set keeps the order of checking, so 2 and
    // then 0 is sorted to [0, 2].
    void this.answer(this.request.canPickMany ? [...this.checked].sort((a, b) => a - b) : single);
  }

  protected send(positions?: number[]): Promise<void> {
    return window.sendShowQuickPickValues(this.request.id, positions);
  }

  get #highlightedPosition(): number {
    // -1 when no row is shown or highlighted.
    return this.shownRows[this.highlighted]?.position ?? -1;
  }

  #highlight(index: number): void {
    this.highlighted = index;
    this.#reportHighlight();
  }

  #toggle(index: number): void {
    const position = this.shownRows[index]?.position;
    // `delete` returns false for a row without a mark, which then gets one.
    if (position !== undefined && !this.checked.delete(position)) this.checked.add(position);
  }

  #reportHighlight(): void {
    const { id, onSelectCallback } = this.request;
    if (!onSelectCallback) return;
    window
      .sendShowQuickPickOnSelect(id, this.#highlightedPosition)
      .catch((error: unknown) => console.error(`Error sending show quickpick ${id}`, error));
  }
}
