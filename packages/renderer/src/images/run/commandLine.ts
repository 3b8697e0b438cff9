/** Arguments as one text, in which those with blanks or quotes stand in quotes. A text is taken as it is. */
export function joinCommandLine(args: string | readonly string[] | null = []): string {
  if (typeof args === 'string') return args;
  return (args ?? []).map(quote).join(' ');
}

/**
 * Blanks separate arguments, except within quotes, of which both kinds do. An apostrophe that stands alone is a letter, and a
 * double quote behind a backslash is, within others.
 */
export function splitCommandLine(text: string): string[] {
  const args: string[] = [];
  let word = '';
  let openQuote = '';
  let isInnerOpen = false;
  const endWord = (): void => {
    if (word) args.push(word);
    word = '';
  };
  for (let index = 0; index < text.length; index++) {
    const character = text.charAt(index);
    // Nothing begins before a blank: a folder of Windows ends there, as in "C:\my dir\" "D:\other dir\".
    const canOpen = ![' ', ''].includes(text.charAt(index + 2));
    if (openQuote === '"' && text.startsWith('\\"', index) && (isInnerOpen || canOpen)) {
      isInnerOpen = !isInnerOpen;
      word += '"';
      index++;
      continue;
    }
    const isQuote = character === '"' || (character === "'" && text.includes("'", index + 1));
    if (openQuote ? character === openQuote : isQuote) {
      openQuote = openQuote ? '' : character;
      isInnerOpen = false;
    } else if (character === ' ' && !openQuote) endWord();
    else word += character;
  }
  endWord();
  return args;
}

function quote(argument: string): string {
  if (!/[ '"]/.test(argument)) return argument;
  if (argument.includes('"') && !argument.includes("'")) return `'${argument}'`;
  // Neither kind holds the other and itself. A backslash before the end of the quotes would make a letter of that.
  return `"${argument.replaceAll(/(\\*)("+)/g, `"$1'$2'"`).replace(/\\*$/, '"$&')}`;
}
