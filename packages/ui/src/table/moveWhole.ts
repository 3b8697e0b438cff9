/**
 * Lets elements that Svelte moves in front of `next` stay in the page on their way. It would take them out for a moment,
 * and with that the focus, an open popover and a press of the mouse under way would be lost.
 */
export function moveWhole(next: ChildNode): void {
  const insert = next.before.bind(next);
  next.before = (...nodes) => {
    for (const node of nodes) {
      const parent = next.parentElement;
      if (parent && node instanceof Node && node.isConnected) parent.moveBefore(node, next);
      else insert(node);
    }
  };
}
