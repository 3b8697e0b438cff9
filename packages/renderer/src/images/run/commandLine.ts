/** Arguments as one text, in which those with blanks or quotes stand in quotes. A text is taken as it is. */
export function joinCommandLine(args: string | readonly string[] | null = []): string {
  if (typeof args === 'string') return args;
  return (args ?? []).map(quote).join(' ');
}

/** Blanks separate arguments, except within quotes, of which both kinds do. An apostrophe that stands alone is a letter. */
export function splitCommandLine(text: string): string[] {
  const args: string[] = [];
  let word = '';
  let openQuote = '';
  const endWord = (): void => {
    if (word) args.push(word);
    word = '';
  };
  for (let index = 0; index < text.length; index++) {
    const character = text.charAt(index);
    const isQuote = character === '"' || (character === "'" && text.includes("'", index + 1));
    if (openQuote ? character === openQuote : isQuote) openQuote = openQuote ? '' : character;
    else if (character === ' ' && !openQuote) endWord();
    else word += character;
  }
  endWord();
  return args;
}

function quote(argument: string): string {
  if (!/[ '"]/.test(argument)) return argument;
  if (!argument.includes('"')) return `"${argument}"`;
  if (!argument.includes("'")) return `'${argument}'`;
  // Neither kind holds the other and itself.
  return `"${argument.replaceAll(/"+/g, `"'$&'"`)}"`;
}
