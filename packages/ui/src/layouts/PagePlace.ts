import type { Attachment } from 'svelte/attachments';

/** Where in a page the user is: how far down, and with the keyboard at which control of which item. */
export class PagePlace {
  #top = 0;
  /** As the item's `data-item` names it. */
  #item = '';
  #control = 0;

  /** Brings the user back to the place, as soon as the page has it again, and from then on follows. */
  readonly follow: Attachment<HTMLElement> = content => {
    const listening = new AbortController();
    const { signal } = listening;
    let isBack = false;

    const goBack = (): void => {
      content.scrollTop = this.#top;
      const item = content.querySelector<HTMLElement>(`[data-item="${CSS.escape(this.#item)}"]`);
      const controls = item ? listControls(item) : [];
      // Of an entry in a menu, the menu's button is left.
      (controls[this.#control] ?? controls.at(-1))?.focus();
      if (item || (!this.#item && content.scrollTop >= Math.floor(this.#top))) arrive();
    };
    const observer = new MutationObserver(goBack);
    const arrive = (): void => {
      isBack = true;
      observer.disconnect();
    };

    content.addEventListener(
      'focusin',
      ({ target }) => {
        arrive();
        if (!(target instanceof HTMLElement)) return;
        const item = target.closest<HTMLElement>('[data-item]');
        this.#item = item?.dataset.item ?? '';
        this.#control = item ? listControls(item).indexOf(target) : 0;
      },
      { signal },
    );
    content.addEventListener(
      'scroll',
      () => {
        if (isBack) this.#top = content.scrollTop;
      },
      { signal },
    );
    // Whoever does something else meanwhile isn't brought back any more.
    for (const type of ['keydown', 'pointerdown', 'wheel']) {
      window.addEventListener(type, arrive, { capture: true, signal });
    }
    observer.observe(content, { childList: true, subtree: true });
    goBack();
    return () => {
      listening.abort();
      observer.disconnect();
    };
  };
}

const listControls = (item: HTMLElement): HTMLElement[] => [
  item,
  ...item.querySelectorAll<HTMLElement>('a, button, input'),
];
