export const TerminalSettings = {
  SectionName: 'terminal',
  FontSize: 'integrated.fontSize',
  LineHeight: 'integrated.lineHeight',
  Scrollback: 'integrated.scrollback',
} as const;

/** On the screen that a program has for itself, its end brings back the other one; the cursor keeps its place there. */
const LEAVE_ALTERNATE_SCREEN = '\x1b7\x1b[?1049l';
const RESET_MODES = '\x1b[!p\x1b[?25h';
const LEAVE_MOUSE_ALONE = '\x1b[?1000;1002;1003;1006l';

/** Undoes in a terminal what a program such as an editor has set there, and could not undo when its container stopped. */
export const LEAVE_FULL_SCREEN = `${LEAVE_ALTERNATE_SCREEN}${RESET_MODES}${LEAVE_MOUSE_ALONE}`;

/** Scrolling, adding and removing lines, repeating a character, and tabs: an emulator takes each step by itself. */
const COUNTED = ['S', 'T', 'L', 'M', 'b', 'I', 'Z'];
const MOST_STEPS = 200;

interface TerminalEmulator {
  readonly cols: number;
  readonly rows: number;
  readonly parser: {
    registerCsiHandler(id: { final: string }, callback: (counts: (number | number[])[]) => boolean): unknown;
  };
}

/** Leaves out what would keep a terminal busy for minutes: a few characters of any program's output can ask for it. */
export function limitSteps(terminal: TerminalEmulator): void {
  for (const final of COUNTED) {
    terminal.parser.registerCsiHandler({ final }, ([count]) => {
      // Programs repeat a character through the whole of a wide line.
      return Number(count) > Math.max(MOST_STEPS, terminal.cols, terminal.rows);
    });
  }
}
