import type { RowGroup, TableRow } from './TableRow.ts';

/** So long after the pointer has moved, a click may still follow. */
const PAUSE = 700;
/** Whoever never stops moving it is to see what is new, too. */
const LIMIT = 3000;

/** Those that are shown, each in its place and as it is now. What has come in the meantime isn't among them. */
function keepPlaces<Row extends TableRow<unknown>>(
  shown: readonly Row[],
  rows: readonly Row[],
  update = (row: Row, _former: Row): Row => row,
): Row[] {
  const present = new Map(rows.map(row => [row.id, row]));
  return shown.map(former => {
    const row = present.get(former.id);
    return row ? update(row, former) : { ...former, isGone: true };
  });
}

/** Keeps the rows of a table in their places while the user points at them, so that each click hits what it was meant for. */
export class HeldRows<T, Child> {
  #shown: readonly RowGroup<T, Child>[] = [];
  #choice: string | undefined;
  /** Runs while they are held. */
  #timer: ReturnType<typeof setTimeout> | undefined;
  #deadline = 0;
  #isBehind = false;
  #releases = $state(0);

  /** To be called whenever the pointer moves over the rows. */
  hold(): void {
    const now = performance.now();
    if (!this.#timer) this.#deadline = now + LIMIT;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.release(), Math.min(PAUSE, this.#deadline - now));
  }

  /** To be called whenever the pointer is pressed there: the click is still to come. */
  press(): void {
    this.#deadline = Math.max(this.#deadline, performance.now() + PAUSE);
    this.hold();
  }

  release(): void {
    this.#stop();
    if (this.#isBehind) this.#releases += 1;
  }

  /**
   * The rows to show for those that there are now.
   * @param choice by what the user has chosen and ordered them: what that changes is shown at once
   */
  apply(rows: readonly RowGroup<T, Child>[], choice: string): readonly RowGroup<T, Child>[] {
    void this.#releases;
    if (choice !== this.#choice) this.#stop();
    this.#choice = choice;
    const held = this.#timer
      ? keepPlaces(this.#shown, rows, (group, former) => ({
          ...group,
          children: keepPlaces(former.children, group.children),
        }))
      : [];
    this.#isBehind = held.some(({ isGone }) => !isGone);
    // Another list has nothing in common with the former one.
    if (!this.#isBehind) this.#stop();
    this.#shown = this.#isBehind ? held : rows;
    return this.#shown;
  }

  #stop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }
}
