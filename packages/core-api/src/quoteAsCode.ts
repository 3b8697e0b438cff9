/** For paths and other texts from outside in a message that only some places render as markdown: all show them whole. */
export function quoteAsCode(text: string): string {
  let quotes = '`';
  while (text.includes(quotes)) quotes += '`';
  const margin = quotes.length > 1 ? ' ' : '';
  return `${quotes}${margin}${text}${margin}${quotes}`;
}
