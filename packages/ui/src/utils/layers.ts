/** What lies over the page and closes by Escape or an outside press: a dialog, an open menu. */
export interface Layer {
  readonly isDialog: boolean;
  /** Greater than that of each layer under it. */
  readonly height: number;
  /**
   * Whether the event is this layer's to handle: it lies on top, and no other layer has taken the event.
   * So a layer that closes during an event does not uncover another one to the same event.
   */
  takes(event: Event): boolean;
  /** Whether the Tab key stays inside: this is the uppermost dialog. A menu over it is a part of it. */
  keepsFocus(): boolean;
  close(): void;
}

const openLayers: Layer[] = [];
const takenEvents = new WeakSet<Event>();

/** An Escape key that is held belongs to what its first press has closed. */
function isTaken(event: Event): boolean {
  return takenEvents.has(event) || (event instanceof KeyboardEvent && event.key === 'Escape' && event.repeat);
}

/** The rest of a double click was meant for the layer that its first click has closed, and not for what comes to light. */
function dropSecondClick(event: MouseEvent): void {
  if (event.detail < 2) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

export function openLayer({ isDialog = false } = {}): Layer {
  const layer: Layer = {
    isDialog,
    height: (openLayers.at(-1)?.height ?? 0) + 1,
    takes(event) {
      if (openLayers.at(-1) !== layer || isTaken(event)) return false;
      takenEvents.add(event);
      return true;
    },
    keepsFocus: () => openLayers.findLast(other => other.isDialog) === layer,
    close() {
      const index = openLayers.indexOf(layer);
      if (index >= 0) openLayers.splice(index, 1);
      window.addEventListener('click', dropSecondClick, { capture: true, once: true });
    },
  };
  openLayers.push(layer);
  return layer;
}

/** Marks something as lying over the page, and calls `close` for the Escape key, until the returned function is called. */
export function closeOnEscape(close: () => void): () => void {
  const layer = openLayer();
  const followKey = (event: KeyboardEvent): void => {
    if (event.key === 'Escape' && layer.takes(event)) close();
  };
  window.addEventListener('keydown', followKey);
  return () => {
    window.removeEventListener('keydown', followKey);
    layer.close();
  };
}

/**
 * Takes the focus out of the text field that has it, and tells whether there was one. That is all that the first Escape does in
 * a form, which would otherwise be lost with everything that was typed.
 */
export function leaveTextField(): boolean {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement) || !field.matches(':is(input, textarea):read-write')) return false;
  field.blur();
  return true;
}

/** Whether something waits to be answered before the page. */
export function isDialogOpen(): boolean {
  return openLayers.some(({ isDialog }) => isDialog);
}

/** Whether the event is left to what lies under all layers, and nothing in the page has acted on it. */
export function reachesPage(event: Event): boolean {
  return openLayers.length === 0 && !isTaken(event) && !event.defaultPrevented;
}
