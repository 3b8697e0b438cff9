import type { Rectangle } from '@velkor-desktop/shell/Window';

/** The smallest rectangle that holds all of the areas. */
export function boxAround(areas: Rectangle[]): Rectangle {
  const x = Math.min(...areas.map(area => area.x));
  const y = Math.min(...areas.map(area => area.y));
  const right = Math.max(...areas.map(area => area.x + area.width));
  const bottom = Math.max(...areas.map(area => area.y + area.height));
  return { x, y, width: right - x, height: bottom - y };
}
