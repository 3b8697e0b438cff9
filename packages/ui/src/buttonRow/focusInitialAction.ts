export type InitialFocus = 'first' | 'last' | 'none';

const HIDDEN = '[hidden], [aria-hidden="true"]';

/** Puts the keyboard focus on the first or last button of the row that the user can press. */
export function focusInitialAction(row: HTMLElement, initialFocus: InitialFocus): void {
  if (initialFocus === 'none') return;
  const usable = [...row.querySelectorAll<HTMLButtonElement>('button:enabled')].filter(
    button => !button.closest(HIDDEN),
  );
  usable.at(initialFocus === 'first' ? 0 : -1)?.focus({ focusVisible: true });
}
