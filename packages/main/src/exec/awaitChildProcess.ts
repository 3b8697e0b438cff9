import type { ChildProcess } from 'node:child_process';
import type { RunOptions, RunResult } from '@velkor-desktop/api';
import { RunError, type RunErrorDetails } from '@velkor-desktop/core-api/run-error';

/** Small Linux systems lack what asks the user for administrator rights. */
const PKEXEC_IS_MISSING =
  '"pkexec" asks for administrator rights, and is missing. On Debian and Ubuntu this installs it: sudo apt-get install pkexec';

/** For a program to end in order once it is cancelled. */
const LONGEST_END = 60_000;

interface ChildOutput {
  stdout: string;
  stderr: string;
}

/** Completes when the program has ended well, and fails at the first sign that it doesn't. */
export function awaitChildProcess(
  child: ChildProcess,
  command: string,
  output: ChildOutput,
  { logger, token }: Pick<RunOptions, 'logger' | 'token'> = {},
): Promise<RunResult> {
  const { promise, resolve, reject } = Promise.withResolvers<RunResult>();
  let settled = false;

  const settle = (outcome: () => void): void => {
    if (settled) return;
    settled = true;
    cancellation?.dispose();
    outcome();
  };
  const trimmed = (): ChildOutput => ({ stdout: output.stdout.trim(), stderr: output.stderr.trim() });
  const fail = (line: string, details?: Partial<RunErrorDetails>): void => {
    logger?.error(line);
    const { killed } = child;
    reject(new RunError({ name: line, message: line, command, ...trimmed(), killed, ...details }));
  };

  const cancellation = token?.onCancellationRequested(() =>
    settle(() => {
      if (child.killed) {
        fail('Failed to execute cancel: Process has been already killed');
        return;
      }
      child.kill();
      // One that hangs may take no notice, and is asked again and again.
      const timer = setTimeout(() => child.kill('SIGKILL'), LONGEST_END).unref();
      child.once('exit', () => clearTimeout(timer));
      const line = 'Execution cancelled';
      fail(line, { message: `Failed to execute command: ${line}`, cancelled: true });
    }),
  );
  child.on('error', error => {
    const isMissing = command === 'pkexec' && 'code' in error && error.code === 'ENOENT';
    const reason = isMissing ? PKEXEC_IS_MISSING : error.message;
    settle(() => fail(`Failed to execute command: ${reason}`, { name: error.name }));
  });
  child.on('close', exitCode =>
    settle(() => {
      if (exitCode === 0) {
        resolve({ command, ...trimmed() });
        return;
      }
      const detail = output.stderr.trim();
      const failure = `Command execution failed with exit code ${exitCode}`;
      fail(detail ? `${failure}: ${detail}` : failure, { exitCode: exitCode ?? 1 });
    }),
  );
  return promise;
}
