/// <reference path="./xterm-headless.d.ts" />

import { limitSteps } from '@velkor-desktop/core-api/terminal';
import type { SerializeAddon } from '@xterm/addon-serialize';
import type { Terminal } from '@xterm/headless';

/** Private modes that the serialized screen lacks, by what they are without a program's doing. */
const OTHER_MODES = new Map([
  // The cursor can be seen.
  [25, true],
  // The mouse is told in the form for wide screens.
  [1006, false],
]);

/** What a terminal shows, without anyone looking at it. */
export class TerminalScreen {
  readonly #modes = new Map(OTHER_MODES);

  private constructor(
    private readonly terminal: Terminal,
    private readonly serializer: SerializeAddon,
  ) {
    for (const [final, isOn] of [
      ['h', true],
      ['l', false],
    ] as const) {
      terminal.parser.registerCsiHandler({ prefix: '?', final }, modes => {
        for (const mode of modes.flat()) if (OTHER_MODES.has(mode)) this.#modes.set(mode, isOn);
        return false;
      });
    }
  }

  /** Loads the emulator with the first terminal that is opened. */
  static async create(scrollback: number): Promise<TerminalScreen> {
    const [{ Terminal }, { SerializeAddon }, { Unicode11Addon }] = await Promise.all([
      import('@xterm/headless/lib-headless/xterm-headless.mjs'),
      import('@xterm/addon-serialize'),
      import('@xterm/addon-unicode11'),
    ]);
    const terminal = new Terminal({ scrollback, allowProposedApi: true });
    limitSteps(terminal);
    const serializer = new SerializeAddon();
    terminal.loadAddon(serializer);
    // Characters are as wide as in the page's terminals.
    terminal.loadAddon(new Unicode11Addon());
    terminal.unicode.activeVersion = '11';
    return new TerminalScreen(terminal, serializer);
  }

  get isAtLineStart(): boolean {
    return this.terminal.buffer.active.cursorX === 0;
  }

  /** Settles when the text is on the screen. */
  write(text: string): Promise<void> {
    return new Promise(resolve => this.terminal.write(text, resolve));
  }

  resize(columns: number, rows: number): void {
    this.terminal.resize(columns, rows);
  }

  /** What brings another terminal of the same size to the same state. */
  serialize(): string {
    const modes = [...this.#modes]
      .filter(([mode, isOn]) => isOn !== OTHER_MODES.get(mode))
      .map(([mode, isOn]) => `\x1b[?${mode}${isOn ? 'h' : 'l'}`);
    return this.serializer.serialize() + modes.join('');
  }

  dispose(): void {
    this.terminal.dispose();
  }
}
