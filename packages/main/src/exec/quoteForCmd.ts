/** Where `cmd.exe` reads a line: from a batch file, a percent sign is written twice. */
type LineSource = 'argument' | 'batch file';

/** Writes a command line from which `cmd.exe` runs the program with just these arguments, whatever characters they have. */
export function quoteForCmd([program = '', ...args]: readonly string[], source: LineSource): string {
  const escapeText = (text: string): string => {
    if (/[\r\n]/.test(text)) throw new Error('The command line of Windows has no form for a line break');
    const escaped = text.replaceAll(/[()[\]!^"`<>&|;, *?]/g, '^$&');
    return escaped.replaceAll('%', source === 'batch file' ? '%%' : '^%');
  };
  const quote = quotingFor(program);
  // The program is looked up before quotes are taken away; its arguments get those that it will read them by.
  return [escapeText(program), ...args.map(argument => escapeText(quote(argument)))].join(' ');
}

function quotingFor(program: string): (argument: string) => string {
  // It reads what follows `/c` as a line, which has its own quotes.
  if (/^cmd(\.exe)?$/i.test(program)) return argument => argument;
  return isBatchFile(program) ? quoteForBatchFile : quoteArgument;
}

/** Windows hands a program one text, which the program splits again: by blanks that are not between quotes. */
function quoteArgument(argument: string): string {
  if (/^[^\s"]+$/.test(argument)) return argument;
  return `"${argument.replaceAll(/(\\*)"/g, '$1$1\\"').replace(/\\+$/, '$&$&')}"`;
}

/** Only `cmd.exe` runs these. */
export function isBatchFile(program: string): boolean {
  return /\.(bat|cmd)$/i.test(program);
}

/** It mostly hands its arguments on in lines of its own: there, too, only quotes keep signs from being commands. */
function quoteForBatchFile(argument: string): string {
  if (/^[\w./:\\-]+$/.test(argument)) return argument;
  return `"${argument.replace(/(\\*)"/g, '$1$1""').replace(/\\+$/, '$&$&')}"`;
}
