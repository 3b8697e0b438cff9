export const TerminalSettings = {
  SectionName: 'terminal',
  FontSize: 'integrated.fontSize',
  LineHeight: 'integrated.lineHeight',
  Scrollback: 'integrated.scrollback',
} as const;

/** Text that begins so is all that a terminal shows, in place of what it showed. */
export const RESET_TERMINAL = '\x1bc';
