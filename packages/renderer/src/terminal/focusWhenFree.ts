import { isHeld } from '@velkor-desktop/ui';
import type { Terminal } from '@xterm/xterm';
import { tick } from 'svelte';

/** Gives a terminal that has come back the focus, unless the user is busy with anything but the button that started its place. */
export async function focusWhenFree(terminal: Terminal | undefined): Promise<void> {
  // The button changes with the same news.
  await tick();
  const { activeElement, body } = document;
  if (!activeElement || activeElement === body || isHeld(activeElement)) terminal?.focus();
}
