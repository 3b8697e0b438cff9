import { LEAVE_FULL_SCREEN } from '@velkor-desktop/core-api/terminal';
import type { TerminalListener } from './TerminalListener.ts';
import type { TerminalScreen } from './TerminalScreen.ts';

/** Empties a terminal and undoes what programs have set in it. */
const RESET = '\x1bc';

/** What runs in a terminal. */
export interface TerminalProcess {
  write(data: string): void;
  resize(columns: number, rows: number): unknown;
  /** Ends the program. */
  end(): Promise<void>;
}

export type StartTerminalProcess = (listener: TerminalListener) => Promise<TerminalProcess>;

/** What one viewer does with a terminal, until another one comes. */
export interface TerminalView {
  write(data: string): void;
  resize(columns: number, rows: number): void;
  hide(): void;
}

/** A terminal that goes on when nobody looks at it, and shows its screen to whoever comes next. */
export class KeptTerminal {
  #process: Promise<TerminalProcess> | undefined;
  #viewer: TerminalListener | undefined;
  #isNew = true;
  /** The viewer gets the screen as soon as that has the viewer's size. */
  #owesScreen = false;

  constructor(private readonly screen: TerminalScreen) {}

  /** Starts a program unless one still runs. */
  async open(viewer: TerminalListener, start: StartTerminalProcess): Promise<TerminalView> {
    this.#viewer = viewer;
    this.#owesScreen = !this.#isNew;
    this.#process ??= this.#start(start);
    this.#isNew = false;
    const process = await this.#process;
    const isShown = (): boolean => this.#viewer === viewer;
    return {
      write: data => {
        if (isShown()) process.write(data);
      },
      resize: (columns, rows) => {
        if (!isShown()) return;
        this.screen.resize(columns, rows);
        if (this.#owesScreen) viewer.onData(RESET + this.screen.serialize());
        this.#owesScreen = false;
        process.resize(columns, rows);
      },
      hide: () => {
        if (isShown()) this.#viewer = undefined;
      },
    };
  }

  /** Ends the program, if one runs. */
  async end(): Promise<void> {
    await (await this.#process)?.end();
  }

  dispose(): void {
    this.screen.dispose();
  }

  async #start(start: StartTerminalProcess): Promise<TerminalProcess> {
    let hasGreeting = !this.#isNew;
    try {
      if (hasGreeting) await this.screen.write(LEAVE_FULL_SCREEN);
      return await start({
        onData: async output => {
          const text = hasGreeting ? this.#withoutGreeting(output) : output;
          hasGreeting = false;
          await this.screen.write(text);
          if (!this.#owesScreen) await this.#viewer?.onData(text);
        },
        onError: error => this.#viewer?.onError(error),
        onEnd: () => {
          this.#process = undefined;
          return this.#viewer?.onEnd();
        },
      });
    } catch (error: unknown) {
      this.#process = undefined;
      throw error;
    }
  }

  /** One that follows another needn't greet again. The prompt is there already, unless that one was left by a command. */
  #withoutGreeting(text: string): string {
    return this.screen.isAtLineStart ? text.slice(text.lastIndexOf('\n') + 1) : '';
  }
}
