import { process, type RunOptions, type RunResult } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';

/** Otherwise names would arrive in whatever code page the console has. */
const WRITE_UTF8 = '[System.Console]::OutputEncoding = [System.Text.Encoding]::UTF8; ';

/** Runs a command in Windows PowerShell, which waits for nobody. Fails with a `RunError`. */
export function runPowerShell(command: string, options?: RunOptions): Promise<RunResult> {
  const args = ['-NoProfile', '-NonInteractive', '-Command', WRITE_UTF8 + command];
  return process.exec('powershell.exe', args, options);
}

/** For what Windows should know at once. Fails when it doesn't answer. */
export function askPowerShell(command: string): Promise<RunResult> {
  return askProgram(token => runPowerShell(command, { token }));
}
