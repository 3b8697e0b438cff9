import { tick } from 'svelte';

/** When the button that was pressed has gone, the keyboard goes on from the last of those in the area now. */
export async function keepFocus(area: HTMLElement | undefined): Promise<void> {
  await tick();
  if (document.activeElement !== document.body) return;
  [...(area?.querySelectorAll<HTMLElement>('button:enabled') ?? [])].at(-1)?.focus();
}
