import { refusePlaceholder } from '@velkor-desktop/core-api/refusePlaceholder';
import type { Shell } from '@velkor-desktop/shell/Shell';

/** Asks whether a link may leave the application, and opens it when it may. Answers whether it was opened. */
export type ExternalLinkGuard = (link: string) => Promise<boolean>;

/** All that the application opens outside goes through here. */
export class ExternalLinks {
  guard: ExternalLinkGuard | undefined;
  readonly #shell: Pick<Shell, 'openExternal'>;

  constructor(shell: Pick<Shell, 'openExternal'>) {
    this.#shell = shell;
  }

  /** Leaves the decision to the guard, once there is one. */
  async openExternal(link: string): Promise<void> {
    if (this.guard) {
      await this.guard(link);
      return;
    }
    const { protocol } = new URL(link);
    if (protocol !== 'https:' && protocol !== 'http:') {
      throw new Error(`${link} can't be opened before the application has started`);
    }
    await this.openTrusted(link);
  }

  /** Opens an address of the application's own, or one that the guard lets pass. */
  async openTrusted(address: string): Promise<void> {
    refusePlaceholder(address);
    await this.#shell.openExternal(address);
  }
}
