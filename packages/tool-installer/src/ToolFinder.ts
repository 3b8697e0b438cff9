import { existsSync } from 'node:fs';
import { delimiter, join, normalize } from 'node:path';
import { env, process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { getSystemBinaryPath } from './getSystemBinaryPath.ts';
import type { ToolDescription } from './ToolDescription.ts';
import type { ToolDownload } from './ToolDownload.ts';
import { removeVersionPrefix } from './ToolRelease.ts';

export interface InstalledTool {
  /** Without the `v` that releases have. */
  version: string;
  path: string;
}

export interface FoundTool extends InstalledTool {
  /** Whether it is one of the copies that the extension makes, and may replace. */
  isOurs: boolean;
}

/** Asks the copies of a tool that this machine has for their versions. */
export class ToolFinder {
  constructor(
    private readonly tool: Pick<ToolDescription, 'name' | 'versionArguments' | 'parseVersion'>,
    private readonly download: Pick<ToolDownload, 'path' | 'getStoragePath'>,
  ) {}

  /** What the program says that terminals find; nothing when there is none. */
  async askSystem(): Promise<string | undefined> {
    try {
      return await this.#ask(this.tool.name);
    } catch (error: unknown) {
      const text = `Error trying to run the version on ${this.tool.name}. Binary might not be there`;
      console.debug(text, messageOf(error));
      return undefined;
    }
  }

  /** Prefers the program that terminals find, whose answer is given, to the one that the extension has downloaded. */
  async find(answer: string | undefined): Promise<FoundTool | undefined> {
    try {
      if (answer !== undefined) {
        const path = await this.#locate();
        return { version: this.#parse(answer), path, isOurs: await this.#isOurs(path) };
      }
      const copy = this.download.getStoragePath();
      if (copy) return { ...(await this.read(copy)), isOurs: true };
    } catch (error: unknown) {
      console.warn(`${this.tool.name} does not say its version: ${messageOf(error)}`);
    }
    return undefined;
  }

  async read(path: string): Promise<InstalledTool> {
    return { version: this.#parse(await this.#ask(path)), path };
  }

  #parse(answer: string): string {
    return removeVersionPrefix(this.tool.parseVersion(answer));
  }

  async #ask(program: string): Promise<string> {
    // A sandboxed application would otherwise look where the system does by default.
    const env = { PATH: globalThis.process.env.PATH ?? '' };
    const args = [...this.tool.versionArguments];
    const { stdout } = await askProgram(token => process.exec(program, args, { env, token }));
    return stdout;
  }

  async #locate(): Promise<string> {
    const { name } = this.tool;
    if (env.isWindows) return findOnSearchPath(`${name}.exe`) ?? name;
    try {
      const { stdout } = await askProgram(token => process.exec('which', [name], { token }));
      return stdout;
    } catch (error: unknown) {
      console.warn(`Error getting ${name} full path`, messageOf(error));
      return name;
    }
  }

  async #isOurs(path: string): Promise<boolean> {
    const ours = [getSystemBinaryPath(this.tool.name), this.download.path];
    if (!ours.map(normalize).includes(normalize(path))) return false;
    // A link leads into another application or a package manager's folder, where a copy would overwrite the program.
    return env.isWindows || !(await isLink(path));
  }
}

/** As `where.exe` does, which writes a code page in which the user's name may get lost. */
function findOnSearchPath(file: string): string | undefined {
  const folders = (globalThis.process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return folders.map(folder => join(folder, file)).find(existsSync);
}

function isLink(path: string): Promise<boolean> {
  return askProgram(token => process.exec('test', ['-L', path], { token })).then(
    () => true,
    () => false,
  );
}
