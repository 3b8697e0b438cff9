/** Arguments as one text, in which those with blanks stand in quotes. A text is taken as it is. */
export function joinCommandLine(args: string | readonly string[] | null = []): string {
  if (typeof args === 'string') return args;
  return (args ?? []).map(quote).join(' ');
}

/** Blanks separate arguments, except within double quotes. */
export function splitCommandLine(text: string): string[] {
  const args: string[] = [];
  let word = '';
  let isQuoted = false;
  const endWord = (): void => {
    if (word) args.push(word);
    word = '';
  };
  for (const character of text) {
    if (character === '"') isQuoted = !isQuoted;
    else if (character === ' ' && !isQuoted) endWord();
    else word += character;
  }
  endWord();
  return args;
}

function quote(argument: string): string {
  const isPlain = !argument.includes(' ') || argument.startsWith('"') || argument.endsWith('"');
  return isPlain ? argument : `"${argument}"`;
}
