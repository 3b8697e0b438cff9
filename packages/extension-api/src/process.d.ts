import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { Logger } from './logger.d.ts';

export type { RunError } from '@velkor-desktop/core-api/run-error';

export interface RunOptions {
  /** Added to the application's own environment. */
  env?: Record<string, string>;
  cwd?: string;
  /** Gets the output while the program runs: standard output through `log`, standard error through `warn`. */
  logger?: Logger;
  /** Cancelling kills the program. */
  token?: CancellationToken;
  /** Asks the user for administrator rights. */
  isAdmin?: boolean;
  /** The output's; UTF-8 when not given. */
  encoding?: BufferEncoding;
  /** For a program that runs for long: only so many characters of the output are kept, the last ones. */
  keptOutput?: number;
  /** The program outlives the application, and has no output. */
  detached?: boolean;
}

/** The output is without the white space at its ends. */
export interface RunResult {
  command: string;
  stdout: string;
  stderr: string;
}

/** Runs programs. */
export interface ProcessNamespace {
  /** Runs a program without a shell. Rejects with a `RunError`. */
  exec(command: string, args?: string[], options?: RunOptions): Promise<RunResult>;
}
