import { configuration, type Disposable, process } from '@velkor-desktop/api';
import { askProgram, NoAnswerError } from '@velkor-desktop/core-api/askProgram';
import { getVelkorCli } from './getVelkorCli.ts';

/** An engine whose program runs. */
export interface InstalledVelkor {
  /** As the program prints it; may be empty. */
  version: string;
}

/** Knows the version of the installed engine, and runs its program only while it doesn't. */
export class VelkorBinary {
  #info: Promise<InstalledVelkor | undefined> | undefined;
  #subscription: Disposable | undefined;

  init(): void {
    this.#subscription = configuration.onDidChangeConfiguration(event => {
      if (event.affectsConfiguration('velkor.binary.path')) this.invalidate();
    });
  }

  dispose(): void {
    this.#subscription?.dispose();
    this.#subscription = undefined;
  }

  /** Nothing while the program can't be run. */
  async getBinaryInfo(): Promise<InstalledVelkor | undefined> {
    this.#info ??= this.#query();
    const query = this.#info;
    const info = await query;
    // Asked again next time: the engine may be installed by then.
    if (!info && this.#info === query) this.#info = undefined;
    return info;
  }

  invalidate(): void {
    this.#info = undefined;
  }

  protected async getVelkorVersion(path: string): Promise<string> {
    const { stdout } = await askProgram(token => process.exec(path, ['--version'], { token }));
    return stdout.split(' ').at(-1) ?? '';
  }

  async #query(): Promise<InstalledVelkor | undefined> {
    try {
      return { version: await this.getVelkorVersion(getVelkorCli()) };
    } catch (error: unknown) {
      // All else means that it isn't installed, which others tell.
      if (error instanceof NoAnswerError) console.warn('The version of Velkor is unknown:', error.message);
      return undefined;
    }
  }
}
