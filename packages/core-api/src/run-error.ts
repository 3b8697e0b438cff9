export interface RunErrorDetails {
  /** The short kind of the failure. */
  name: string;
  message: string;
  /** Of a program that ran; 1 when it ended without one. */
  exitCode?: number;
  command: string;
  stdout: string;
  stderr: string;
  /** The run ended because its token was cancelled. */
  cancelled?: boolean;
  /** The program had been sent a signal to end. */
  killed: boolean;
}

/** Tells why a program didn't run, or ended with another exit code than 0. */
export class RunError extends Error {
  readonly exitCode: number;
  /** The program ran, and ended with the exit code. */
  readonly hasEnded: boolean;
  readonly command: string;
  readonly stdout: string;
  readonly stderr: string;
  readonly cancelled: boolean;
  readonly killed: boolean;

  constructor(details: RunErrorDetails) {
    super(details.message);
    this.name = details.name;
    this.exitCode = details.exitCode ?? 1;
    this.hasEnded = details.exitCode !== undefined;
    this.command = details.command;
    this.stdout = details.stdout;
    this.stderr = details.stderr;
    this.cancelled = details.cancelled ?? false;
    this.killed = details.killed;
  }

  /** The name says the same again. */
  override toString(): string {
    return this.message;
  }
}
