/** What a shell needs of the terminal that shows it. */
export interface ShellTerminal {
  readonly cols: number;
  readonly rows: number;
  write(data: string): void;
  onData(listener: (data: string) => void): { dispose(): void };
}

const RETRY_DELAY = 2000;
/** A shell that ends sooner, and without having been typed to, cannot run in this container. */
const SHORTEST_LIFE = 1000;

/**
 * Keeps a shell open in a container: after its end, and after each start of the container, comes another. Who leaves it and
 * comes back finds the same one, with its screen.
 */
export class ContainerShell {
  /** Of the live shell. */
  id: number | undefined;

  #state = '';
  #input: { dispose(): void } | undefined;
  #isRestarting = false;
  #retry: ReturnType<typeof setTimeout> | undefined;
  #isDisposed = false;
  /** How many shells were opened. Only the last one counts. */
  #count = 0;

  constructor(
    private readonly container: { engineId: string; id: string },
    private readonly terminal: ShellTerminal,
  ) {}

  /** Takes the container's state; the first one opens the shell. */
  follow(state: string): void {
    const previous = this.#state;
    this.#state = state;
    if (state !== 'RUNNING' || previous === 'RUNNING') return;
    if (previous === '') {
      this.#open().catch((error: unknown) => {
        this.#report('Error opening terminal for container', error);
        this.#retryLater();
      });
    } else {
      this.#restart('Error restarting terminal');
    }
  }

  async resize(columns: number, rows: number): Promise<void> {
    if (this.id === undefined) return;
    try {
      await window.shellInContainerResize(this.id, columns, rows);
    } catch (error: unknown) {
      this.#report('Error resizing terminal for container', error);
    }
  }

  dispose(): void {
    this.#isDisposed = true;
    clearTimeout(this.#retry);
    this.#input?.dispose();
    if (this.id !== undefined) this.#detach(this.id);
  }

  async #open(): Promise<void> {
    const { engineId, id } = this.container;
    const number = ++this.#count;
    const isLast = (): boolean => number === this.#count && !this.#isDisposed;
    const opened = Date.now();
    let hasInput = false;

    const shellId = await window.shellInContainer(
      engineId,
      id,
      data => {
        if (isLast()) this.terminal.write(data);
      },
      () => {},
      () => {
        if (isLast()) this.#handleEnd(!hasInput && Date.now() - opened < SHORTEST_LIFE);
      },
    );
    if (!isLast()) {
      this.#detach(shellId);
      return;
    }
    this.id = shellId;
    await this.resize(this.terminal.cols, this.terminal.rows);
    this.#input?.dispose();
    this.#input = this.terminal.onData(data => {
      hasInput = true;
      window
        .shellInContainerSend(shellId, data)
        .catch((error: unknown) => this.#report('Error sending data to container', error));
    });
  }

  #handleEnd(cannotRun: boolean): void {
    if (this.#isRestarting || cannotRun || this.#state !== 'RUNNING') this.#retryLater();
    else this.#restart('Error opening terminal for container');
  }

  async #restart(failure: string): Promise<void> {
    if (this.#isRestarting || this.#isDisposed) return;
    this.#isRestarting = true;
    clearTimeout(this.#retry);
    this.#retry = undefined;
    try {
      await this.#open();
    } catch (error: unknown) {
      this.#report(failure, error);
      this.#retryLater();
    } finally {
      this.#isRestarting = false;
    }
  }

  #retryLater(): void {
    if (this.#isDisposed) return;
    this.#retry ??= setTimeout(() => {
      this.#retry = undefined;
      if (this.#state === 'RUNNING') this.#restart('Error restarting terminal');
    }, RETRY_DELAY);
  }

  #detach(shellId: number): void {
    window
      .shellInContainerDetach(shellId)
      .catch((error: unknown) => this.#report('Error leaving terminal for container', error));
  }

  #report(failure: string, error: unknown): void {
    console.error(`${failure} ${this.container.id}`, error);
  }
}
