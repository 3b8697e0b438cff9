/** Quoted code, an escaped character, a link, and what is emphasised. */
const MARKUP =
  /(`+) ?(?<code>.+?) ?\1(?!`)|\\(?<escaped>[!-/:-@[-`{-~])|\[(?<label>[^\]]+)\]\([^)]*\)|(\*+)(?<stressed>[^\s*]|[^\s*].*?\S)\5/gs;

/** What a markdown text says, for places that would show its marks. */
export function toPlainText(markdown: string): string {
  return markdown.replace(MARKUP, '$<code>$<escaped>$<label>$<stressed>');
}
