/** Asks whether a link may leave the application, and opens it when it may. Answers whether it was opened. */
export type ExternalLinkGuard = (link: string) => Promise<boolean>;

/** Opens links outside the application: through the guard, once there is one. */
export class ExternalLinks {
  guard: ExternalLinkGuard | undefined;
  readonly #open: (link: string) => Promise<void>;

  constructor(open: (link: string) => Promise<void>) {
    this.#open = open;
  }

  async openExternal(link: string): Promise<void> {
    if (this.guard) {
      await this.guard(link);
      return;
    }
    const { protocol } = new URL(link);
    if (protocol !== 'https:' && protocol !== 'http:') {
      throw new Error(`${link} can't be opened before the application has started`);
    }
    await this.#open(link);
  }
}
