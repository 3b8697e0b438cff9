/*
 * Describes the screens and the questions about them; a search answers with a display, never with
 * nothing, so implementations need at least one.
 */
import type { Rectangle } from './Window.ts';

export interface Display {
  readonly bounds: Rectangle;
  /** The part without task bars and docks. */
  readonly workArea: Rectangle;
}

export interface Displays {
  getAllDisplays(): Display[];
  getCursorScreenPoint(): { x: number; y: number };
  getDisplayNearestPoint(point: { x: number; y: number }): Display;
  getDisplayMatching(rectangle: Rectangle): Display;
}
