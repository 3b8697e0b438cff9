/** Everything that begins a mark-up inside a line; an underscore within a word does not, nor a colon before a tag. */
const MARKS = /[\\`*[\]<]|&(?=[#\w])|(?<![^\W_])_|_(?![^\W_])|:(?=[^\s:[{]+[[{])/g;

/** For texts from outside, such as names, in a message that is markdown: they are shown as they are. */
export function escapeMarkdown(text: string): string {
  return text.replace(MARKS, '\\$&');
}
