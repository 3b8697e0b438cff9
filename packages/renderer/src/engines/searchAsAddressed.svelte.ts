import { get, type Writable } from 'svelte/store';

/**
 * Searches a list for what its address names. That is left with the address: the user's own search then goes on, unless it
 * was changed meanwhile.
 */
export function searchAsAddressed(pattern: Writable<string>, getAddressed: () => string): void {
  $effect.pre(() => {
    const addressed = getAddressed();
    if (!addressed) return;
    const own = get(pattern);
    pattern.set(addressed);
    return () => pattern.update(current => (current === addressed ? own : current));
  });
}
