let count = 0;

/** An id that no other tooltip of the page has. */
export function nextTooltipId(): string {
  count += 1;
  return `kx-tooltip-${count}`;
}
