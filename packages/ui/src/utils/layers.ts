/** What lies over the page and closes by Escape or an outside press: a dialog, an open menu. */
export interface Layer {
  /**
   * Whether the event is this layer's to handle: it lies on top, and no other layer has taken the event.
   * So a layer that closes during an event does not uncover another one to the same event.
   */
  takes(event: Event): boolean;
  close(): void;
}

const openLayers: Layer[] = [];
const takenEvents = new WeakSet<Event>();

export function openLayer(): Layer {
  const layer: Layer = {
    takes(event) {
      if (openLayers.at(-1) !== layer || takenEvents.has(event)) {
        return false;
      }
      takenEvents.add(event);
      return true;
    },
    close() {
      const index = openLayers.indexOf(layer);
      if (index >= 0) {
        openLayers.splice(index, 1);
      }
    },
  };
  openLayers.push(layer);
  return layer;
}

/** Whether the event is left to what lies under all layers. */
export function reachesPage(event: Event): boolean {
  return openLayers.length === 0 && !takenEvents.has(event);
}
