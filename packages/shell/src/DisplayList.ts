/*
 * Rates each display with a number and takes the highest, so both searches share one selection and
 * differ only in the rating. The list and the cursor are plain fields: whoever replaces them
 * changes what later calls answer.
 */
import type { Display, Displays } from './Displays.ts';
import { overlap } from './overlap.ts';
import type { Rectangle } from './Window.ts';

interface Point {
  x: number;
  y: number;
}

/** Chooses among displays whose places are known. */
export class DisplayList implements Displays {
  displays: Display[];
  cursor: Point = { x: 0, y: 0 };

  constructor(displays: Display[]) {
    this.displays = displays;
  }

  getAllDisplays(): Display[] {
    return this.displays;
  }

  getCursorScreenPoint(): Point {
    return this.cursor;
  }

  getDisplayNearestPoint(point: Point): Display {
    return this.#best(({ bounds }) => -distance(point, bounds));
  }

  /** The display that shows most of the rectangle, else the nearest one. */
  getDisplayMatching(rectangle: Rectangle): Display {
    const center = { x: rectangle.x + rectangle.width / 2, y: rectangle.y + rectangle.height / 2 };
    // An overlap of 0 falls through to a negative distance, so a display that shows some of the
    // rectangle outranks one that shows none.
    return this.#best(({ bounds }) => overlap(rectangle, bounds) || -distance(center, bounds));
  }

  #best(rate: (display: Display) => number): Display {
    const [first, ...others] = this.displays;
    if (!first) throw new Error('No display is known');
    // On a tie the earlier display stays.
    return others.reduce((best, display) => (rate(display) > rate(best) ? display : best), first);
  }
}

function distance({ x, y }: Point, area: Rectangle): number {
  // At most one outer term is positive; between the edges 0 wins. For x = 1200 and an area from 0
  // to 1000 it is 200.
  const dx = Math.max(area.x - x, 0, x - (area.x + area.width));
  const dy = Math.max(area.y - y, 0, y - (area.y + area.height));
  return Math.hypot(dx, dy);
}
