import { autoUpdate, computePosition, flip, offset, type Placement, shift, size } from '@floating-ui/dom';

interface FloatingPlace {
  placement: Placement;
  /** Pixels between the two. */
  gap?: number;
  /** By how many pixels the panel is moved in from the edge that it is aligned with. */
  inset?: number;
}

/** Sideways none: a field as wide as the window has its list right below. */
const padding = { top: 5, bottom: 5, left: 0, right: 0 };

/**
 * Keeps a fixed panel beside its owner and inside the window, through every change of the layout, until the returned
 * function is called. The panel's style learns the height that there is room for and the owner's width, as `--room` and
 * `--owner-width`.
 */
export function floatBeside(
  owner: Element,
  panel: HTMLElement,
  { placement, gap = 0, inset = 0 }: FloatingPlace,
): () => void {
  const middleware = [
    offset({ mainAxis: gap, alignmentAxis: inset }),
    flip({ padding }),
    shift({ padding, crossAxis: true }),
    size({
      padding,
      apply({ availableHeight, rects }) {
        panel.style.setProperty('--room', `${Math.floor(availableHeight)}px`);
        panel.style.setProperty('--owner-width', `${rects.reference.width}px`);
      },
    }),
  ];

  async function position(): Promise<void> {
    const { x, y } = await computePosition(owner, panel, { placement, strategy: 'fixed', middleware });
    panel.style.left = `${Math.round(x)}px`;
    panel.style.top = `${Math.round(y)}px`;
  }

  return autoUpdate(owner, panel, () => {
    position().catch((error: unknown) => console.error('Failed to position a panel:', error));
  });
}
