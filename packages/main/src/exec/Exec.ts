/*
 * Turns a command and its options into a child process and its end into a `RunResult` or a
 * `RunError`. `exec` prepares the environment, then wraps the words step by step for administrator
 * rights and Flatpak, and hands them to the detached or the ordinary run. Both end in
 * `awaitChildProcess`, which settles the promise. Elevation on Windows leaves this path early, as
 * `WindowsElevation` starts the program there.
 */
import { type SpawnOptions, spawn } from 'node:child_process';
import type { Logger, RunOptions, RunResult } from '@velkor-desktop/api';
import { RunError } from '@velkor-desktop/core-api/run-error';
import { quoteForShell } from '@velkor-desktop/system/quoteForShell';
import { inject, injectable } from 'inversify';
import { Host } from '../host/Host.ts';
import { isLinux, isMac, isWindows } from '../host/platform.ts';
import { ProxyService } from '../proxy/ProxyService.ts';
import { awaitChildProcess } from './awaitChildProcess.ts';
import { createChildEnvironment } from './createChildEnvironment.ts';
import { guardLogger } from './guardLogger.ts';
import { isBatchFile, quoteForCmd } from './quoteForCmd.ts';
import { WindowsElevation } from './WindowsElevation.ts';

/**
 * Has at least one word, so `words[0]` is always a string.
 */
type Words = [program: string, ...args: string[]];
type Environment = Record<string, string>;

export interface ExecOptions extends RunOptions {
  /** The caller's `PATH` has the folders of `extendPath` already, in an order of its own. */
  isPathExtended?: boolean;
}

/** Runs outside programs, for the application and for its extensions. */
@injectable()
export class Exec {
  constructor(
    @inject(ProxyService) private readonly proxyService: Pick<ProxyService, 'proxy' | 'isEnabled'>,
    @inject(Host) private readonly host: Host,
    @inject(WindowsElevation) private readonly windowsElevation: WindowsElevation,
  ) {}

  /** Runs a program without a shell. Fails with a `RunError`. */
  async exec(
    command: string,
    args: readonly string[] = [],
    { logger: callersLogger, isPathExtended, ...rest }: ExecOptions = {},
  ): Promise<RunResult> {
    const options: RunOptions = { ...rest, logger: callersLogger && guardLogger(callersLogger) };
    const proxy = this.proxyService.isEnabled() ? this.proxyService.proxy : undefined;
    const env = createChildEnvironment(this.host, options.env, proxy, isPathExtended);
    // Each step below may put another program in front, and the errors name the one that was
    // really started.
    let words: Words = [command, ...args];
    try {
      // The `await` matters here and below: without it a rejected promise would leave the `try`
      // block uncaught.
      if (options.isAdmin && isWindows(this.host)) return await this.#runAsWindowsAdmin(words, env);
      if (options.isAdmin) words = this.#asAdmin(words);
      // Has to follow the step for administrator rights: the other way round, `pkexec` would be
      // looked for inside the package.
      if (env.FLATPAK_ID) words = onFlatpakHost(words, options.env);
      if (options.detached) return await this.#runDetached(words, env, options);
      return await run(words, env, options, isWindows(this.host) && isBatchFile(command));
    } catch (error: unknown) {
      // These are complete and logged already. What remains was thrown before a program ran.
      if (error instanceof RunError) throw error;
      throw notStarted(words[0], error, options.logger);
    }
  }

  /**
   * The words change only on Linux and macOS. On a Mac they become one line of AppleScript, quoted
   * first for the shell and then, with backslashes, for the string around it.
   */
  #asAdmin(words: Words): Words {
    if (isLinux(this.host)) return ['pkexec', ...words];
    if (!isMac(this.host)) return words;
    // Two commands in a row need the user's consent only once.
    const line = words
      .map(word => (word === '&&' ? word : quoteForShell(word)))
      .join(' ')
      .replaceAll(/[\\"]/g, '\\$&');
    const prompt = 'Velkor Desktop requires admin privileges ';
    return [
      'osascript',
      '-e',
      `do shell script "${line}" with prompt "${prompt}" with administrator privileges`,
    ];
  }

  async #runAsWindowsAdmin(words: Words, env: Environment): Promise<RunResult> {
    // A batch file reads `%` in its own way, so it is doubled here: `%PATH%` becomes `%%PATH%%`.
    const commandLine = quoteForCmd(words, 'batch file');
    // A refusal comes back as a value instead of being thrown, so it has to be turned into a
    // `RunError` here.
    const { error, ...output } = await this.windowsElevation.run(commandLine, env);
    if (!error) return { command: words[0], ...output };
    throw new RunError({
      name: error.name,
      message: `Failed to execute command: ${error.message}`,
      command: commandLine,
      killed: false,
      ...output,
    });
  }

  #runDetached(words: Words, env: Environment, { cwd }: RunOptions): Promise<RunResult> {
    const options: SpawnOptions = { env, cwd, stdio: 'ignore' };
    const child = isWindows(this.host)
      ? spawn('cmd.exe', toShellArguments(words), {
          ...options,
          windowsHide: true,
          windowsVerbatimArguments: true,
        })
      : spawn(words[0], words.slice(1), { ...options, detached: true });
    // The application may end while the program goes on. As long as it runs, the promise still
    // settles.
    child.unref();
    return awaitChildProcess(child, words[0], { stdout: '', stderr: '' });
  }
}

/** From inside a Flatpak package only the host's own programs are of use. */
function onFlatpakHost(words: Words, env: Environment = {}): Words {
  // Names the variables one by one, as `flatpak-spawn` doesn't hand its own environment to the
  // host's program.
  const variables = Object.entries(env).map(([name, value]) => `--env=${name}=${value}`);
  return ['flatpak-spawn', '--host', ...variables, ...words];
}

/** For the shell of Windows, which takes them as they are. */
function toShellArguments(words: Words): string[] {
  // `/d` skips the commands that the registry sets for each start of the shell, and `/c` ends it
  // after this one.
  return ['/d', '/c', quoteForCmd(words, 'argument')];
}

function run(
  [program, ...args]: Words,
  env: Environment,
  options: RunOptions,
  isForShell: boolean,
): Promise<RunResult> {
  const { cwd, encoding = 'utf8', logger, keptOutput = Infinity } = options;
  const [file, fileArguments] = isForShell
    ? ['cmd.exe', toShellArguments([program, ...args])]
    : [program, args];
  const child = spawn(file, fileArguments, {
    env,
    cwd,
    // A program that asks something gets no answer, instead of waiting for one for ever.
    stdio: ['ignore', 'pipe', 'pipe'],
    windowsVerbatimArguments: isForShell,
  });
  const output = { stdout: '', stderr: '' };
  child.stdout.setEncoding(encoding).on('data', (chunk: string) => {
    // Stored before the logger is called, since a logger may cancel the run and the error then
    // reads this output. `slice(-Infinity)` keeps everything; with 5, `out1` and `out2`, a line
    // each, leave only `out2`.
    output.stdout = (output.stdout + chunk).slice(-keptOutput);
    logger?.log(chunk);
  });
  child.stderr.setEncoding(encoding).on('data', (chunk: string) => {
    output.stderr = (output.stderr + chunk).slice(-keptOutput);
    logger?.warn(chunk);
  });
  // The object is still filled after this call and read only at the end.
  return awaitChildProcess(child, program, output, options);
}

/** Node.js refuses some programs and arguments before it starts anything. */
function notStarted(command: string, error: unknown, logger: Logger | undefined): RunError {
  const { name, message } = error instanceof Error ? error : new Error(String(error));
  const line = `Failed to execute command: ${message}`;
  logger?.error(line);
  return new RunError({ name, message: line, command, stdout: '', stderr: '', killed: false });
}
