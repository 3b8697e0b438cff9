import type { CommandResult } from '@velkor-desktop/core-api/bridge/dockerDesktopPage';

interface CommandOutput extends CommandResult {
  lines(): string[];
  parseJsonObject(): unknown;
  parseJsonLines(): unknown[];
}

/** The result of a command with the functions that extensions read it with. */
export function toCommandOutput(result: CommandResult): CommandOutput {
  const { stdout } = result;
  const lines = (): string[] => (stdout ? stdout.split('\n') : []);
  return {
    ...result,
    lines,
    parseJsonObject: () => (stdout ? parse(stdout) : undefined),
    parseJsonLines: () =>
      lines()
        .filter(line => line.trim())
        .map(parse),
  };
}

/** The quotes may be those that the extension wrote for a shell. */
function parse(text: string): unknown {
  return JSON.parse(text.trim().replace(/^"(.*)"$/s, '$1'));
}
