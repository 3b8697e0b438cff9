import { untrack } from 'svelte';

/** Gives the focus to a panel that opens over the page. When it closes with the focus in it, that goes back to where it was. */
export function lendFocus(isOpen: () => boolean, getPanel: () => HTMLElement | undefined): void {
  let previous: Element | null = null;

  // Before the panel comes or goes, since it would take the focus along.
  $effect.pre(() => {
    const panel = untrack(getPanel);
    if (isOpen()) previous = document.activeElement;
    else if (panel?.contains(document.activeElement) && previous instanceof HTMLElement) previous.focus();
  });
  $effect(() => getPanel()?.focus());
}
