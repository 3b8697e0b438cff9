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

  /** Leads the viewer to the terminal that runs in this place; without one it starts one. */
  async open(place: string, viewer: TerminalListener, start: StartTerminalProcess): Promise<TerminalView> {
    let terminal = this.#terminals.get(place);
    if (!terminal) {
      const forget = (): void => {
        if (this.#terminals.get(place) === terminal) this.#terminals.delete(place);
      };
      terminal = this.#start(viewer, start, forget);
      this.#terminals.set(place, terminal);
      terminal.catch(forget);
    }
    return (await terminal).show(viewer);
  }

  /** Ends every program that still runs, but doesn't wait long for an engine that is frozen. */
  async asyncDispose(): Promise<void> {
    const terminals = [...this.#terminals.values()];
    this.#terminals.clear();
    const end = async (terminal: Promise<KeptTerminal>): Promise<void> => (await terminal).end();
    await Promise.allSettled(terminals.map(terminal => raceWithTimeout(end(terminal), END_TIMEOUT)));
  }

  async #start(
    viewer: TerminalListener,
    start: StartTerminalProcess,
    onEnd: () => void,
  ): Promise<KeptTerminal> {
    const screen = await TerminalScreen.create(this.getScrollback());
    const terminal = new KeptTerminal(screen);
    await terminal.start(
      listener =>
        start({
          ...listener,
          onEnd: () => {
            onEnd();
            return listener.onEnd();
          },
        }),
      viewer,
    );
    return terminal;
  }
}
