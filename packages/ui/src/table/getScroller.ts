/** The element whose scroll bar moves `element`. */
export function getScroller(element: Element): Element {
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    const canScroll = /auto|scroll/.test(getComputedStyle(parent).overflowY);
    // An ancestor whose content fits is passed over even if its style lets it scroll: it has no
    // way to go.
    if (canScroll && parent.scrollHeight > parent.clientHeight) return parent;
  }
  return document.scrollingElement ?? document.documentElement;
}
