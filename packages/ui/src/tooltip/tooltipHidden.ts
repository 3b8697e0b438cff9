import { derived, writable } from 'svelte/store';

const hideCount = writable(0);

window.addEventListener('tooltip-hide', () => hideCount.update(count => count + 1));
window.addEventListener('tooltip-show', () => hideCount.update(count => Math.max(0, count - 1)));

/** True while a menu is open: a tooltip would cover it. Menus can nest, hence the count. */
export const tooltipHidden = derived(hideCount, count => count > 0);

export function resetTooltipHideCount(): void {
  hideCount.set(0);
}
