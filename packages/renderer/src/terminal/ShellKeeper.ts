import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { TypedText } from './TypedText.ts';

/** What a shell needs of the terminal that shows it. */
export interface ShellTerminal {
  readonly cols: number;
  readonly rows: number;
  write(data: string): void;
  onData(listener: (data: string) => void): { dispose(): void };
}

/** How the shells of one place are reached. */
export interface ShellAccess {
  /** Names the place in messages: "container web". */
  readonly place: string;
  /** Answers with the shell's id. */
  open(onData: (data: string) => void, onError: (error: string) => void, onEnd: () => void): Promise<number>;
  send(id: number, data: string): Promise<void>;
  resize(id: number, columns: number, rows: number): Promise<void>;
  /** The shell goes on without this page. */
  leave(id: number): Promise<void>;
}

const RETRY_DELAY = 2000;
/** A shell that ends sooner, and without having been typed to, cannot run in this place. */
const SHORTEST_LIFE = 1000;
const MAXIMUM_ATTEMPTS = 5;

/**
 * Keeps a shell open: after its end, and after each start of its place, comes another. Who leaves it and comes back finds the
 * same one, with its screen.
 */
export class ShellKeeper {
  /** Of the live shell. */
  id: number | undefined;

  #isRunning: boolean | undefined;
  readonly #typed: TypedText;
  #isRestarting = false;
  #retry: ReturnType<typeof setTimeout> | undefined;
  #isDisposed = false;
  /** How many shells were opened. Only the last one counts. */
  #count = 0;
  /** How many shells in a row could not run. */
  #failures = 0;
  #lastError = '';
  /** Why there is no shell, as the terminal shows it. */
  #explanation: string | undefined;

  constructor(
    private readonly access: ShellAccess,
    private readonly terminal: ShellTerminal,
    /** Hears whether there is a shell. */
    private readonly onConnection: (isConnected: boolean) => void = () => {},
  ) {
    this.#typed = new TypedText(terminal);
  }

  /** Takes whether the place runs; when it first does, the shell is opened. */
  follow(isRunning: boolean): void {
    const wasRunning = this.#isRunning;
    this.#isRunning = isRunning;
    if (!isRunning) this.#typed.leadTo(undefined);
    if (!isRunning || wasRunning) return;
    this.#failures = 0;
    if (wasRunning === undefined) {
      this.#open().catch((error: unknown) => this.#handleRefusal('Error opening terminal for', error));
    } else {
      this.#restart('Error restarting terminal for');
    }
  }

  async resize(columns: number, rows: number): Promise<void> {
    if (this.id === undefined) return;
    try {
      await this.access.resize(this.id, columns, rows);
    } catch (error: unknown) {
      this.#report('Error resizing terminal for', error);
    }
  }

  dispose(): void {
    this.#isDisposed = true;
    clearTimeout(this.#retry);
    this.#typed.dispose();
    if (this.id !== undefined) this.#leave(this.id);
  }

  async #open(): Promise<void> {
    const number = ++this.#count;
    const isLast = (): boolean => number === this.#count && !this.#isDisposed;
    const opened = Date.now();
    let hasInput = false;

    const shellId = await this.access.open(
      data => {
        if (isLast()) this.terminal.write(data);
      },
      error => {
        this.#lastError = error;
      },
      () => {
        if (!isLast()) return;
        this.#typed.leadTo(undefined);
        this.onConnection(false);
        this.#handleEnd(!hasInput && Date.now() - opened < SHORTEST_LIFE);
      },
    );
    if (!isLast()) {
      this.#leave(shellId);
      return;
    }
    this.id = shellId;
    this.#explanation = undefined;
    this.onConnection(true);
    await this.resize(this.terminal.cols, this.terminal.rows);
    this.#typed.leadTo(data => {
      hasInput = true;
      this.access.send(shellId, data).catch((error: unknown) => this.#report('Error sending data to', error));
    });
  }

  /** The place may be gone for a moment only, so this goes on; but the user hears why there is nothing to see. */
  #handleRefusal(failure: string, error: unknown): void {
    this.#report(failure, error);
    // What had a shell until now may be about to end itself, which isn't told yet.
    if (this.id === undefined || this.#failures > 0) this.#explain(messageOf(error));
    this.#failures++;
    this.#retryLater();
  }

  #handleEnd(cannotRun: boolean): void {
    this.#failures = cannotRun ? this.#failures + 1 : 0;
    if (this.#failures >= MAXIMUM_ATTEMPTS) {
      this.#explain(this.#lastError);
    } else if (this.#isRestarting || cannotRun || !this.#isRunning) {
      this.#retryLater();
    } else {
      this.#restart('Error opening terminal for');
    }
  }

  async #restart(failure: string): Promise<void> {
    if (this.#isRestarting || this.#isDisposed) return;
    this.#isRestarting = true;
    clearTimeout(this.#retry);
    this.#retry = undefined;
    // What was typed while there was no shell was meant for the former one, with its folder and variables.
    this.#typed.leadTo(undefined);
    try {
      await this.#open();
    } catch (error: unknown) {
      this.#handleRefusal(failure, error);
    } finally {
      this.#isRestarting = false;
    }
  }

  #retryLater(): void {
    if (this.#isDisposed) return;
    this.#retry ??= setTimeout(() => {
      this.#retry = undefined;
      if (this.#isRunning) this.#restart('Error restarting terminal for');
    }, RETRY_DELAY);
  }

  #leave(shellId: number): void {
    this.access.leave(shellId).catch((error: unknown) => this.#report('Error leaving terminal for', error));
  }

  #explain(reason: string): void {
    if (reason === this.#explanation) return;
    this.#explanation = reason;
    this.terminal.write(`\r\nNo shell can be opened here. ${reason.replace(/\r?\n/g, '\r\n')}\r\n`);
  }

  #report(failure: string, error: unknown): void {
    console.error(`${failure} ${this.access.place}`, error);
  }
}
