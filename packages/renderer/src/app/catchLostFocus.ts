import { isDialogOpen } from '@velkor-desktop/ui';

const GROUP = '[role=row], fieldset, section';
/** A button that has done all there was to do, such as one that reverts changes. */
const SPENT = 'fieldset button:disabled:not([aria-busy=true])';
/** What has gone from a list that stands still while the user points at it. A form that is at work is `inert`, too. */
const GONE = '[role=rowgroup] [inert]';

/**
 * When what has the focus goes, the keyboard goes on nearby: from the next row of a list, from the group around what has gone,
 * or from the new page. A button that is disabled as long as its action runs gets the focus back.
 */
export function catchLostFocus(frame: HTMLElement): () => void {
  let focused: Element | undefined;

  const follow = ({ target }: FocusEvent): void => {
    // Whoever uses the mouse isn't led anywhere.
    focused = target instanceof Element && target.matches(':focus-visible') ? target : undefined;
  };

  const observer = new MutationObserver(records => {
    const lost = focused;
    if (lost?.matches('main') && lost === document.activeElement) {
      // The page has been loading until now.
      focus(frame.querySelector('main h1'));
      return;
    }
    if (!(lost instanceof HTMLElement)) return;
    const isChanged = records.some(({ type, target }) => type === 'attributes' && target === lost);
    const isGone = lost.closest(GONE) !== null;
    if (lost.isConnected && !isGone && !(isChanged && (lost.hidden || lost.matches(SPENT)))) {
      if (isChanged && document.activeElement === document.body) lost.focus();
      return;
    }
    focused = undefined;
    const removal = records.find(({ removedNodes }) => [...removedNodes].some(node => node.contains(lost)));
    const group = isGone ? findNextRow(lost) : lost.closest(GROUP);
    // What comes instead may take the focus itself.
    requestAnimationFrame(() => {
      if (document.activeElement !== document.body && document.activeElement !== lost) return;
      focus((removal ? findNearby(removal) : group) ?? findPageStart(frame));
    });
  });

  frame.addEventListener('focusin', follow);
  observer.observe(frame, {
    childList: true,
    subtree: true,
    attributeFilter: ['disabled', 'hidden', 'inert'],
  });
  return () => {
    frame.removeEventListener('focusin', follow);
    observer.disconnect();
  };
}

/** Has the keyboard go on from the start of the page. */
export function focusPage(): void {
  focus(findPageStart(document));
}

function findPageStart(frame: ParentNode): Element | null {
  return frame.querySelector('main h1') ?? frame.querySelector('main');
}

/** The last one, if none comes after it. */
function findNextRow(lost: Element): Element | undefined {
  const rows = [...(lost.closest('[role=rowgroup]')?.querySelectorAll('[role=row]') ?? [])];
  const position = rows.findIndex(row => row.contains(lost));
  const isThere = (row: Element): boolean => !row.closest('[inert]');
  return rows.slice(position).find(isThere) ?? rows.findLast(isThere);
}

function findNearby({ target, nextSibling, previousSibling }: MutationRecord): Element | null {
  for (const sibling of [nextSibling, previousSibling]) {
    if (!(sibling instanceof Element && sibling.isConnected)) continue;
    const row = sibling.matches('[role=row]') ? sibling : sibling.querySelector('[role=row]');
    if (row) return row;
  }
  if (!(target instanceof Element && target.isConnected)) return null;
  // In a group of rows, its own is the first.
  return target.querySelector(':scope > [role=row]') ?? target.closest(GROUP);
}

function focus(element: Element | null): void {
  if (!(element instanceof HTMLElement)) return;
  if (!element.hasAttribute('tabindex')) {
    element.tabIndex = -1;
    element.addEventListener('blur', function drop() {
      // A dialog gives the focus back when it closes.
      if (isDialogOpen()) return;
      element.removeEventListener('blur', drop);
      element.removeAttribute('tabindex');
    });
  }
  // Who has scrolled on meanwhile stays there.
  element.focus({ preventScroll: true });
}
