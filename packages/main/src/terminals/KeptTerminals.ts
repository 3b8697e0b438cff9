import { raceWithTimeout } from '../async/raceWithTimeout.ts';
import { KeptTerminal, type StartTerminalProcess, type TerminalView } from './KeptTerminal.ts';
import type { TerminalListener } from './TerminalListener.ts';
import { TerminalScreen } from './TerminalScreen.ts';

const END_TIMEOUT = 2000;

/** Terminals that go on while the page shows something else or is loaded anew, one for each place. */
export class KeptTerminals {
  readonly #terminals = new Map<string, Promise<KeptTerminal>>();

  /** Takes how many lines that have scrolled out of sight a screen keeps. */
  constructor(private readonly getScrollback: () => number) {}

  /** Leads the viewer to the terminal of this place, and starts a program there unless one still runs. */
  async open(place: string, viewer: TerminalListener, start: StartTerminalProcess): Promise<TerminalView> {
    const terminal = this.#terminals.get(place) ?? this.#create();
    this.#terminals.set(place, terminal);
    return (await terminal).open(viewer, start);
  }

  /** The place is no more. */
  async forget(place: string): Promise<void> {
    const terminal = this.#terminals.get(place);
    this.#terminals.delete(place);
    (await terminal)?.dispose();
  }

  /** Ends every program that still runs, but doesn't wait long for an engine that is frozen. */
  async asyncDispose(): Promise<void> {
    const end = async (terminal: Promise<KeptTerminal>): Promise<void> => {
      try {
        await raceWithTimeout((await terminal).end(), END_TIMEOUT);
      } catch (error: unknown) {
        console.warn('Unable to end a program in a terminal', error);
      }
    };
    await Promise.all([...this.#terminals.values()].map(end));
  }

  async #create(): Promise<KeptTerminal> {
    return new KeptTerminal(await TerminalScreen.create(this.getScrollback()));
  }
}
