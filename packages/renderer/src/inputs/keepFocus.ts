import { tick } from 'svelte';

/** When what had the focus has gone or is disabled, the keyboard goes on from the last button in the area. */
export async function keepFocus(area: HTMLElement | undefined): Promise<void> {
  await tick();
  if (!document.activeElement?.matches('body, :disabled')) return;
  [...(area?.querySelectorAll<HTMLElement>('button:enabled') ?? [])].at(-1)?.focus();
}
