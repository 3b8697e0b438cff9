/*
 * Shows a popup for an element while the pointer or the focus is on it. `tooltip` makes one
 * `ElementTooltip` for each element it is attached to; its listeners call `#show` and `#hide`,
 * which mount and unmount the popup and keep the element's description in step. An effect follows
 * the text, and a subscription closes the popup while menus are open. `#popup` tells whether it is
 * shown.
 */
import { mount, unmount } from 'svelte';
import type { Attachment } from 'svelte/attachments';
import { nextTooltipId } from './nextTooltipId.ts';
import type { TooltipPlacement } from './TooltipPlacement.ts';
import TooltipPopup from './TooltipPopup.svelte';
import { addAriaDescribedBy, getTooltipAriaTarget, removeAriaDescribedBy } from './tooltipAria.ts';
import { tooltipHidden } from './tooltipHidden.ts';

/**
 * Called again whenever state that it reads changes; an empty or missing text means no tooltip.
 */
export type TipProvider = () => string | undefined;

export interface TooltipOptions {
  placement?: TooltipPlacement;
}

/**
 * Gives an element a tooltip without wrapping it: `<button {@attach tooltip('Delete')}>`.
 * A function that returns the text keeps the tooltip on screen when the text changes.
 */
export function tooltip(tip: string | TipProvider, options: TooltipOptions = {}): Attachment<HTMLElement> {
  const getTip = typeof tip === 'string' ? () => tip : tip;
  return element => new ElementTooltip(element, getTip, options.placement).attach();
}

class ElementTooltip {
  readonly #id = nextTooltipId();
  readonly #element: HTMLElement;
  readonly #getTip: TipProvider;
  readonly #placement: TooltipPlacement | undefined;
  #popup: Record<string, unknown> | undefined;
  /**
   * Remembered from `#show`, so that the id is taken off the same element even if the content has
   * changed since.
   */
  #describedElement: Element | undefined;
  #hidden = false;

  constructor(element: HTMLElement, getTip: TipProvider, placement: TooltipPlacement | undefined) {
    this.#element = element;
    this.#getTip = getTip;
    this.#placement = placement;
  }

  attach(): () => void {
    const listeners = new AbortController();
    const { signal } = listeners;
    this.#element.addEventListener('pointerenter', this.#show, { signal });
    this.#element.addEventListener('pointerleave', this.#hide, { signal });
    this.#element.addEventListener('focusin', this.#show, { signal });
    this.#element.addEventListener('focusout', this.#hideWhenFocusLeaves, { signal });

    // The store calls back at once, so `#hidden` is right from the start. When the last menu
    // closes, nothing opens by itself: that takes a new entry.
    const unsubscribe = tooltipHidden.subscribe(hidden => {
      this.#hidden = hidden;
      if (hidden) this.#hide();
    });
    // A root of its own, which lives until `stopWatching`. A changed text reruns just the inner
    // effect, and the element isn't attached anew.
    const stopWatching = $effect.root(() => {
      $effect(() => {
        const tip = this.#getTip();
        if (tip) this.#updateDescription(tip);
        else this.#hide();
      });
    });
    return () => {
      // Also takes the `keydown` listener off the document, which `signal` doesn't cover.
      this.#hide();
      unsubscribe();
      stopWatching();
      listeners.abort();
    };
  }

  /**
   * An arrow function in a field keeps `this` when it is called as a listener.
   */
  #show = (): void => {
    const tip = this.#getTip();
    // Pointer and focus may both come in; the second one finds the popup open.
    if (this.#hidden || !tip || this.#popup) return;
    const getTip = this.#getTip;
    this.#popup = mount(TooltipPopup, {
      target: document.body,
      props: {
        reference: this.#element,
        id: this.#id,
        placement: this.#placement,
        // A getter, so that the popup reads the present text; a plain value would stay that of the
        // opening.
        get tip() {
          return getTip();
        },
      },
    });
    this.#describedElement = getTooltipAriaTarget(this.#element);
    this.#updateDescription(tip);
    // On the document, since the focus may be elsewhere while the pointer shows the tip.
    document.addEventListener('keydown', this.#hideOnEscape);
  };

  #hide = (): void => {
    if (!this.#popup) return;
    const popup = this.#popup;
    // Cleared before the unmounting has finished, so the next entry can mount a new popup.
    this.#popup = undefined;
    if (this.#describedElement) removeAriaDescribedBy(this.#describedElement, this.#id);
    this.#describedElement = undefined;
    document.removeEventListener('keydown', this.#hideOnEscape);
    unmount(popup).catch((error: unknown) => console.error('Failed to remove a tooltip:', error));
  };

  #hideOnEscape = (event: KeyboardEvent): void => {
    if (event.key === 'Escape') this.#hide();
  };

  #hideWhenFocusLeaves = (event: FocusEvent): void => {
    // `relatedTarget` is where the focus goes. It is null when the focus leaves the page, and that
    // hides the tip.
    if (event.relatedTarget instanceof Node && this.#element.contains(event.relatedTarget)) return;
    this.#hide();
  };

  /** A tip that only repeats the element's name would be read out twice. */
  #updateDescription(tip: string): void {
    const element = this.#describedElement;
    // While the popup is closed, a changed text has nothing to describe.
    if (!element) return;
    if (tip.trim() === element.getAttribute('aria-label')?.trim()) removeAriaDescribedBy(element, this.#id);
    else addAriaDescribedBy(element, this.#id);
  }
}
