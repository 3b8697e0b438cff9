import { execFile } from 'node:child_process';
import { mkdir, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import { changeState, type ProgramState, writeState } from './ProgramState.ts';

export interface ProgramCall {
  args: string[];
  /** The value of `CONTAINERS_MACHINE_PROVIDER`. */
  provider?: string;
}

/**
 * Stands in for the engine's program: an executable `velkor` that keeps machines and connections in a folder. The sockets
 * that it opens lead to a real Docker engine, with what only Velkor engines have answered beside. Whoever creates it disposes
 * it.
 *
 * The native engine's socket is `velkor/velkor.sock` in the folder that `XDG_RUNTIME_DIR` names.
 */
export class VelkorProgram {
  private constructor(private readonly folder: string) {}

  static async create({ socketPath }: Pick<DockerEngine, 'socketPath'>): Promise<VelkorProgram> {
    const folder = await mkdtemp(join(tmpdir(), 'velkor-program-'));
    const program = new VelkorProgram(folder);
    writeState(folder, {
      version: '6.2.0',
      dockerSocket: socketPath,
      owner: process.pid,
      machines: [],
      connections: [],
      defaultConnection: '',
      failures: {},
    });
    for (const name of ['bin', 'processes']) await mkdir(join(folder, name));
    const words = [process.execPath, join(import.meta.dirname, 'run.ts'), folder];
    const line = `exec ${words.map(word => `'${word}'`).join(' ')} "$@"`;
    await writeFile(program.path, `#!/bin/sh\n${line}\n`, { mode: 0o755 });
    return program;
  }

  get path(): string {
    return join(this.folder, 'bin', 'velkor');
  }

  /** For the `PATH` variable, with the program in front. */
  get searchPath(): string {
    return `${join(this.folder, 'bin')}:${process.env.PATH}`;
  }

  /** Runs it as a user does in a terminal, and answers what it printed. */
  async run(...args: string[]): Promise<string> {
    const { stdout } = await promisify(execFile)(this.path, args);
    return stdout.trim();
  }

  /** Every call so far, those of the terminal too. */
  async calls(): Promise<ProgramCall[]> {
    const lines = await readFile(join(this.folder, 'calls'), 'utf-8').catch(() => '');
    return lines
      .split('\n')
      .filter(Boolean)
      .map(line => JSON.parse(line));
  }

  change(change: (state: ProgramState) => void): void {
    changeState(this.folder, change);
  }

  async uninstall(): Promise<void> {
    await rename(this.path, `${this.path}.away`);
  }

  async install(): Promise<void> {
    await rename(`${this.path}.away`, this.path);
  }

  /** Ends the native engine, or the given machine's, as a crash would. */
  async kill(engine = 'service'): Promise<void> {
    const pid = await readFile(join(this.folder, 'processes', engine), 'utf-8').catch(() => '');
    try {
      if (pid) process.kill(Number(pid), 'SIGKILL');
    } catch {
      // It has ended by itself.
    }
  }

  async dispose(): Promise<void> {
    for (const engine of await readdir(join(this.folder, 'processes'))) await this.kill(engine);
    await rm(this.folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
