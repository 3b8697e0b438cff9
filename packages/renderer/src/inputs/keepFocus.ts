import { holdInput } from '@velkor-desktop/ui';
import { tick } from 'svelte';

/**
 * When what had the focus has gone or is disabled, the keyboard goes on from the last button in the area. A key
 * too many or a double click would end there what has just begun, and is not for it; a click of its own is.
 */
export async function keepFocus(area: HTMLElement | undefined): Promise<void> {
  await tick();
  if (!document.activeElement?.matches('body, :disabled')) return;
  const next = [...(area?.querySelectorAll<HTMLElement>('button:enabled') ?? [])].at(-1);
  if (!next) return;
  holdInput(next, { passing: 1 });
  next.focus();
}
