import { onDestroy } from 'svelte';

/**
 * Tells whether the component that calls this is still shown. What took a while leads on only then: whoever has left meanwhile
 * stays where they are.
 */
export function watchPresence(): () => boolean {
  let isShown = true;
  onDestroy(() => {
    isShown = false;
  });
  return () => isShown;
}
