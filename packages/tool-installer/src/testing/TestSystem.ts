import { execFile } from 'node:child_process';
import { chmod, rm, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { process as programs, type RunOptions, type RunResult, env as system } from '@velkor-desktop/api';
import { RunError } from '@velkor-desktop/core-api/run-error';
import { quoteForShell } from '@velkor-desktop/system/quoteForShell';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';

const run = promisify(execFile);
const SYSTEM_FOLDER = '/usr/local/bin';

/** What the system has beside the programs of a test. */
const SYSTEM_PROGRAMS = ['cat', 'chmod', 'cp', 'df', 'mkdir', 'mv', 'rm', 'sh', 'test', 'which'];

/**
 * Runs the extension's programs for real, but on a system that has hardly any: a folder of the test takes the place of the
 * one for programs of the whole system.
 */
export class TestSystem {
  /** Whether the user gives administrator rights when asked. */
  givesRights = true;
  /** The commands for which the rights were asked. */
  readonly askedFor: string[] = [];

  private constructor(
    /** Stands for `/usr/local/bin`. */
    readonly folder: string,
    /** Another folder in which terminals look for programs. */
    readonly otherFolder: string,
  ) {}

  /** Answers the calls of the fake of the extension API that was started last. */
  static async create(): Promise<TestSystem> {
    const system = new TestSystem(await createTemporaryFolder(), await createTemporaryFolder());
    await Promise.all(
      SYSTEM_PROGRAMS.map(name => symlink(`/usr/bin/${name}`, join(system.otherFolder, name))),
    );
    programs.exec = (command, args, options) => system.#exec(command, args, options);
    return system;
  }

  /** Writes a shell script. */
  async addProgram(name: string, script: string, folder = this.folder): Promise<void> {
    const file = join(folder, name);
    await rm(file, { force: true });
    await writeFile(file, `#!/bin/sh\n${script}\n`);
    await chmod(file, 0o755);
  }

  async #exec(command: string, args: string[] = [], { isAdmin, env }: RunOptions = {}): Promise<RunResult> {
    const line = [command, ...args].join(' ');
    if (isAdmin) {
      this.askedFor.push(line);
      if (!this.givesRights) throw failed(command, new Error('Request dismissed'));
    }
    const words = [command, ...args].map(word => word.replaceAll(SYSTEM_FOLDER, this.folder));
    const [program = '', ...rest] = isAdmin && system.isMac ? asShellLine(words) : words;
    try {
      const { stdout, stderr } = await run(program, rest, {
        env: { ...process.env, ...env, PATH: `${this.folder}:${this.otherFolder}` },
      });
      return { command, stdout: stdout.replaceAll(this.folder, SYSTEM_FOLDER).trim(), stderr: stderr.trim() };
    } catch (error: unknown) {
      throw failed(command, error);
    }
  }
}

/** There the administrator's prompt takes a line for the shell. */
function asShellLine(words: string[]): string[] {
  return ['/bin/sh', '-c', words.map(word => (word === '&&' ? word : quoteForShell(word))).join(' ')];
}

function failed(command: string, error: unknown): RunError {
  const { name, message } = error instanceof Error ? error : new Error(String(error));
  return new RunError({ name, message, command, stdout: '', stderr: '', killed: false });
}
