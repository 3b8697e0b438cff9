/** Pixels kept free for the status bar at the bottom of the window. */
const STATUS_BAR_HEIGHT = 24;
/** Distance of a menu that opens below from the top of its holder: the height of the button. */
const BELOW_BUTTON = 20;

export interface MenuPlacement {
  /** Top edge in px, from the top of the holder. */
  top: number;
  /** The edges of panel and holder that are aligned. */
  align: 'left' | 'right';
}

interface Size {
  width: number;
  height: number;
}

/** Places a menu beside the clicked point so that it stays inside the window. */
export function placeMenu(click: { x: number; y: number }, panel: Size, window: Size): MenuPlacement {
  const roomBelow = window.height - click.y - STATUS_BAR_HEIGHT;
  const roomOnTheRight = window.width - click.x;
  return {
    top: roomBelow < panel.height ? -panel.height : BELOW_BUTTON,
    align: roomOnTheRight < panel.width ? 'right' : 'left',
  };
}
