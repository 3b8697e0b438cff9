import { process, type RunResult } from '@velkor-desktop/api';

/** Otherwise names would arrive in whatever code page the console has. */
const WRITE_UTF8 = '[System.Console]::OutputEncoding = [System.Text.Encoding]::UTF8; ';

/** Runs a command in Windows PowerShell, which waits for nobody. Fails with a `RunError`. */
export function runPowerShell(command: string): Promise<RunResult> {
  return process.exec('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', WRITE_UTF8 + command]);
}

/** A text that PowerShell takes character by character. */
export function quoteForPowerShell(text: string): string {
  // It takes typographic quotes for plain ones.
  return `'${text.replaceAll(/['‘’‚‛]/g, '$&$&')}'`;
}
