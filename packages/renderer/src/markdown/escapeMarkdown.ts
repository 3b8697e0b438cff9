/** Everything that begins a mark-up inside a line; an underscore within a word does not. */
const MARKS = /[\\`*[\]<]|&(?=[#\w])|(?<![^\W_])_|_(?![^\W_])/g;

/** For texts from outside, such as names, in a message that is markdown: they are shown as they are. */
export function escapeMarkdown(text: string): string {
  return text.replace(MARKS, '\\$&');
}
