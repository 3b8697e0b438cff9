/**
 * Shows each `webview` element of the page as a frame, and gives it the operations of an embedded view. `tell` reaches the
 * main process; the answer is called with what happens to a view. Runs in the page's own script context, from its text: it
 * uses nothing from outside.
 */
export function embedViews(
  tell: (key: number, action: string, ...values: unknown[]) => void,
): (key: number, event: string, pageId: number) => void {
  const elements = document.getElementsByTagName('webview');
  const keys = new WeakMap<Element, number>();
  const shown = new Map<number, { element: Element; pageId?: number }>();
  let lastKey = 0;

  const attributesOf = (element: Element) =>
    Object.fromEntries(Array.from(element.attributes, ({ name, value }) => [name, value]));

  const embed = (element: Element) => {
    const key = ++lastKey;
    const view: { element: Element; pageId?: number } = { element };
    keys.set(element, key);
    shown.set(key, view);
    Object.assign(element, {
      send: (channel: string, ...args: unknown[]) => tell(key, 'send', channel, ...args),
      openDevTools: () => tell(key, 'openDevTools'),
      closeDevTools: () => tell(key, 'closeDevTools'),
      getWebContentsId: () => {
        if (view.pageId === undefined) throw new Error('The embedded view is not ready');
        return view.pageId;
      },
    });
    const frame = document.createElement('iframe');
    // A view may do what a page of its own may, but neither open windows nor send the page that shows it elsewhere.
    frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-forms allow-modals allow-downloads');
    Object.assign(frame.style, { width: '100%', height: '100%', border: '0' });
    element.append(frame);
    // At once: the main process takes the frame that was attached last.
    tell(key, 'attach', attributesOf(element));
    attributes.observe(element, { attributeFilter: ['src'] });
  };

  const attributes = new MutationObserver(records => {
    for (const element of new Set(records.map(record => record.target))) {
      if (element instanceof Element) tell(keys.get(element) ?? 0, 'navigate', attributesOf(element));
    }
  });

  new MutationObserver(() => {
    for (const element of elements) if (!keys.has(element)) embed(element);
    for (const [key, { element }] of shown) {
      if (element.isConnected) continue;
      shown.delete(key);
      keys.delete(element);
      element.replaceChildren();
    }
  }).observe(document, { childList: true, subtree: true });

  return (key, event, pageId) => {
    const view = shown.get(key);
    if (!view) return;
    view.pageId = pageId;
    view.element.dispatchEvent(new Event(event));
  };
}
