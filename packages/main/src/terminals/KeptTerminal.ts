import { RESET_TERMINAL } from '@velkor-desktop/core-api/terminal';
import type { TerminalListener } from './TerminalListener.ts';
import type { TerminalScreen } from './TerminalScreen.ts';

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
  #viewer: TerminalListener | undefined;
  /** The viewer gets the screen as soon as that has the viewer's size. */
  #owesScreen = false;
  #process: TerminalProcess | undefined;

  constructor(private readonly screen: TerminalScreen) {}

  /** The first viewer sees all from the beginning. */
  async start(start: StartTerminalProcess, viewer: TerminalListener): Promise<void> {
    this.#viewer = viewer;
    this.#process = await start({
      onData: async text => {
        await this.screen.write(text);
        if (!this.#owesScreen) await this.#viewer?.onData(text);
      },
      onError: error => this.#viewer?.onError(error),
      onEnd: () => this.#viewer?.onEnd(),
    });
  }

  show(viewer: TerminalListener): TerminalView {
    this.#owesScreen = this.#viewer !== viewer;
    this.#viewer = viewer;
    const isShown = (): boolean => this.#viewer === viewer;
    return {
      write: data => {
        if (isShown()) this.#process?.write(data);
      },
      resize: (columns, rows) => {
        if (isShown()) this.#resize(columns, rows);
      },
      hide: () => {
        if (isShown()) this.#viewer = undefined;
      },
    };
  }

  async end(): Promise<void> {
    await this.#process?.end();
  }

  #resize(columns: number, rows: number): void {
    this.screen.resize(columns, rows);
    if (this.#owesScreen) this.#viewer?.onData(RESET_TERMINAL + this.screen.serialize());
    this.#owesScreen = false;
    this.#process?.resize(columns, rows);
  }
}
