/*
 * Turns the requested items into rows and tracks the filter, the highlighted row and the check
 * marks. The highlight is an index among the shown rows, which changes its meaning with the
 * filter, whereas check marks and answers use positions in the request's list, which don't. Keys
 * and clicks both end in confirm, which answers through Prompt. Moves of the highlight by key or
 * filter are reported to the asker if the request wants it.
 */
import { QuickPickItemKind } from '@velkor-desktop/core-api';
import type { QuickPickItem, QuickPickRequest } from '@velkor-desktop/core-api/quick-pick';
import { SvelteSet } from 'svelte/reactivity';
import { stepInList } from '../inputs/stepInList.ts';
import { Prompt } from './Prompt.ts';

/** The rows that follow a separator. */
interface QuickPickSection {
  label: string;
}

export interface QuickPickRow {
  value: string;
  description: string;
  detail: string;
  /** In the list of whoever asked. */
  position: number;
  section?: QuickPickSection;
}

/** Lets the user choose one of a list, or several. */
export class QuickPick extends Prompt<QuickPickRequest, number[]> {
  readonly rows: readonly QuickPickRow[];
  /** The positions of the rows with a check mark. */
  readonly checked = new SvelteSet<number>();
  filter = $state('');
  /** Among the shown rows. */
  highlighted = $state(0);
  /** That of the row on which Enter changes nothing, if the request names it. */
  readonly #first: number;
  readonly shownRows = $derived.by(() => {
    const text = this.filter.toLowerCase();
    return this.rows.filter(({ value }) => value.toLowerCase().includes(text));
  });

  constructor(request: QuickPickRequest, close: () => void) {
    super(request, request.title || request.placeHolder || 'Quick pick', close);
    const items = request.items.map(item => (typeof item === 'string' ? { label: item } : item));
    this.rows = toRows(items);
    const picked = this.rows.filter(({ position }) => items[position]?.picked);
    if (request.canPickMany) for (const { position } of picked) this.checked.add(position);
    // An index among the rows, not a position: for a separator, a and a picked b it is 1, while
    // the position of b is 2.
    this.#first = request.canPickMany || !picked[0] ? 0 : this.rows.indexOf(picked[0]);
    this.highlighted = this.#first;
    if (this.rows.length > 0) this.#reportHighlight();
  }

  edit(filter: string): void {
    this.filter = filter;
    // An emptied filter shows every row again, so the highlight returns to where it began.
    this.#highlight(filter ? 0 : this.#first);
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
        // Returns before preventDefault, so that a space can be typed into the filter when one row
        // is to be chosen.
        if (!this.request.canPickMany) return;
        this.#toggle(this.highlighted);
        break;
      default:
        return;
    }
    // Enter, too, would else press the button that gets the focus back.
    event.preventDefault();
  }

  /** The label of the separator before a shown row. */
  getHeading(index: number): string | undefined {
    const section = this.shownRows[index]?.section;
    // Sections are compared as objects, so two separators with the same label remain apart. If the
    // filter hides a section's first row, the heading moves to the next one shown.
    return section === this.shownRows[index - 1]?.section ? undefined : section?.label;
  }

  /** A click on a shown row. */
  choose(index: number): void {
    this.highlighted = index;
    if (!this.request.canPickMany) {
      this.confirm();
      return;
    }
    this.#toggle(index);
    // No row is highlighted after a click, and Space then finds no row and changes nothing.
    this.highlighted = -1;
  }

  confirm(): void {
    const chosen = this.#highlightedPosition;
    // Check marks count even on rows that the filter hides. Without a highlighted row a single
    // choice sends an empty list, unlike dismiss, which sends undefined.
    if (this.request.canPickMany) void this.answer([...this.checked].sort((a, b) => a - b));
    else void this.answer(chosen >= 0 ? [chosen] : []);
  }

  protected send(positions?: number[]): Promise<void> {
    return window.sendShowQuickPickValues(this.request.id, positions);
  }

  get #highlightedPosition(): number {
    return this.shownRows[this.highlighted]?.position ?? -1;
  }

  #highlight(index: number): void {
    this.highlighted = index;
    this.#reportHighlight();
  }

  #toggle(index: number): void {
    const position = this.shownRows[index]?.position;
    // delete tells whether there was a check mark: if so it is gone now, otherwise it is added.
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

function toRows(items: QuickPickItem[]): QuickPickRow[] {
  let section: QuickPickSection | undefined;
  return items.flatMap(({ label = '', description = '', detail = '', kind }, position) => {
    // A separator yields no row but still takes up a position: after a and a separator, b has
    // position 2. Its rows share one section object, on which getHeading relies.
    if (kind !== QuickPickItemKind.Separator) return { value: label, description, detail, position, section };
    section = { label };
    return [];
  });
}
