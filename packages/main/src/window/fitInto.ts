import type { Rectangle } from '@velkor-desktop/shell/Window';

/** The rectangle, moved wholly into the area; smaller only where it is larger than that. */
export function fitInto(area: Rectangle, { x, y, width, height }: Rectangle): Rectangle {
  const fitting = { width: Math.min(width, area.width), height: Math.min(height, area.height) };
  return {
    x: Math.max(area.x, Math.min(x, area.x + area.width - fitting.width)),
    y: Math.max(area.y, Math.min(y, area.y + area.height - fitting.height)),
    ...fitting,
  };
}
