const MINIMUM_HEIGHT = 0.1;

export interface ScrollThumb {
  /** How much lies above what is visible, and how much is visible: parts of the whole. */
  top: number;
  height: number;
}

/** Nothing while all is visible. */
export function getScrollThumb({
  scrollTop,
  scrollHeight,
  clientHeight,
}: Pick<Element, 'scrollTop' | 'scrollHeight' | 'clientHeight'>): ScrollThumb | undefined {
  if (scrollHeight <= clientHeight) return undefined;
  return {
    top: scrollTop / scrollHeight,
    height: Math.max(MINIMUM_HEIGHT, clientHeight / scrollHeight),
  };
}
