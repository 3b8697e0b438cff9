/**
 * Computes the next state of a dropdown from a key press, without touching the DOM or changing the
 * list passed in. The open flag decides which of two handlers runs, and both return a complete
 * state. Flags for the event travel with that state and are left to the caller to apply.
 */
const PAGE_STEP = 10;

export interface DropdownList {
  opened: boolean;
  /** Index of the highlighted option, -1 for none. */
  highlightIndex: number;
}

export interface KeyResult extends DropdownList {
  /** Index of the option that the key chose. */
  chosen?: number;
  preventDefault?: boolean;
  stopPropagation?: boolean;
}

export function openedList(optionCount: number): DropdownList {
  return { opened: true, highlightIndex: optionCount > 0 ? 0 : -1 };
}

function keyOnClosedList(key: string, list: DropdownList, optionCount: number): KeyResult {
  if (key === 'ArrowDown') return { ...openedList(optionCount), preventDefault: true };
  // ArrowUp is claimed although it does not open the list; other keys keep their default action.
  return { ...list, preventDefault: key === 'ArrowUp' };
}

function keyOnOpenList(key: string, list: DropdownList, optionCount: number): KeyResult {
  const { highlightIndex } = list;
  const last = optionCount - 1;
  const highlight = (index: number): KeyResult => ({
    opened: true,
    highlightIndex: index,
    preventDefault: true,
  });
  switch (key) {
    case 'ArrowDown':
      return highlight(Math.min(last, highlightIndex + 1));
    case 'ArrowUp':
      // Going up from row 0, or with no highlight, closes the list instead of wrapping to the end.
      return highlightIndex > 0
        ? highlight(highlightIndex - 1)
        : { opened: false, highlightIndex: -1, preventDefault: true };
    case 'PageDown':
      return highlight(Math.min(last, highlightIndex + PAGE_STEP));
    case 'PageUp':
      // The outer min keeps an empty list at -1: max(0, -1 - 10) gives 0, a row that does not
      // exist, and last = -1 corrects it.
      return highlight(Math.min(last, Math.max(0, highlightIndex - PAGE_STEP)));
    case 'Escape':
      return { opened: false, highlightIndex, stopPropagation: true };
    case 'Enter':
      // The default would click the trigger and so open the list again.
      if (highlightIndex < 0) return { opened: false, highlightIndex, preventDefault: true };
      return {
        opened: false,
        highlightIndex,
        chosen: highlightIndex,
        preventDefault: true,
        stopPropagation: true,
      };
    default:
      return list;
  }
}

/** What a key press does to a dropdown with so many options. */
export function handleDropdownKey(key: string, list: DropdownList, optionCount: number): KeyResult {
  return list.opened ? keyOnOpenList(key, list, optionCount) : keyOnClosedList(key, list, optionCount);
}
