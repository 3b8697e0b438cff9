/*
 * Wraps a piece of markup in one span, as a snippet.
 */
import { createRawSnippet, type Snippet } from 'svelte';

export function text(content: string): Snippet {
  return createRawSnippet(() => ({ render: () => `<span>${content}</span>` }));
}
