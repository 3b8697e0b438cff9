import { autoUpdate, computePosition, flip, offset, shift } from '@floating-ui/dom';
import type { TooltipPlacement } from './TooltipPlacement.ts';

const GAP = 8;
const EDGE_DISTANCE = 5;

const middleware = [
  offset(GAP),
  flip({ padding: EDGE_DISTANCE, crossAxis: false, fallbackAxisSideDirection: 'start' }),
  shift({ padding: EDGE_DISTANCE }),
];

/** An inline wrapper's own box is one text line high, whatever it holds: its content is what the user sees. */
function getVisibleBox(element: Element): DOMRect {
  if (getComputedStyle(element).display !== 'inline') return element.getBoundingClientRect();
  const content = document.createRange();
  content.selectNodeContents(element);
  return content.getBoundingClientRect();
}

/** Whole pixels, rounded up: a fraction of a pixel less would wrap the text's last word. */
function fitWidth(layer: HTMLElement): void {
  layer.style.width = 'max-content';
  layer.style.width = `${Math.ceil(layer.getBoundingClientRect().width)}px`;
}

/** Keeps `layer` beside `trigger` through every change of the layout, until the returned function is called. */
export function keepPositioned(
  trigger: Element,
  layer: HTMLElement,
  placement: TooltipPlacement,
  onDidPosition: () => void,
): () => void {
  let stopped = false;
  const reference = { getBoundingClientRect: () => getVisibleBox(trigger), contextElement: trigger };

  async function position(): Promise<void> {
    fitWidth(layer);
    const { x, y } = await computePosition(reference, layer, { placement, strategy: 'fixed', middleware });
    if (stopped) return;
    layer.style.left = `${Math.round(x)}px`;
    layer.style.top = `${Math.round(y)}px`;
    onDidPosition();
  }

  const stopUpdating = autoUpdate(reference, layer, () => {
    position().catch((error: unknown) => console.error('Failed to position a tooltip:', error));
  });
  return () => {
    stopped = true;
    stopUpdating();
  };
}
