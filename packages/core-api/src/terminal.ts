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
