import { pauseButton } from '@velkor-desktop/ui';
import { tick } from 'svelte';

/**
 * When what had the focus has gone or is disabled, the keyboard goes on from the last button in the area. That pauses, or a key
 * too many would end what has just begun.
 */
export async function keepFocus(area: HTMLElement | undefined): Promise<void> {
  await tick();
  if (!document.activeElement?.matches('body, :disabled')) return;
  const next = [...(area?.querySelectorAll<HTMLElement>('button:enabled') ?? [])].at(-1);
  if (!next) return;
  pauseButton(next);
  next.focus();
}
