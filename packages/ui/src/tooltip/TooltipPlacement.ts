/**
 * Reduces a set of optional flags to one placement name, where a corner's left becomes `start` and
 * its right `end`. The order of the checks settles conflicts: `topLeft` with `bottomRight` gives
 * `top-start`. Without a flag it is `top`.
 */
export type TooltipPlacement =
  'top' | 'top-start' | 'top-end' | 'bottom' | 'bottom-start' | 'bottom-end' | 'left' | 'right';

export interface TooltipPlacementFlags {
  top?: boolean;
  topLeft?: boolean;
  topRight?: boolean;
  bottom?: boolean;
  bottomLeft?: boolean;
  bottomRight?: boolean;
  left?: boolean;
  right?: boolean;
}

/** Where several flags are set, the first one in this order wins. */
export function getTooltipPlacement(flags: TooltipPlacementFlags): TooltipPlacement {
  if (flags.top) return 'top';
  if (flags.topLeft) return 'top-start';
  if (flags.topRight) return 'top-end';
  if (flags.bottom) return 'bottom';
  if (flags.bottomLeft) return 'bottom-start';
  if (flags.bottomRight) return 'bottom-end';
  if (flags.left) return 'left';
  if (flags.right) return 'right';
  return 'top';
}
