export const TerminalSettings = {
  SectionName: 'terminal',
  FontSize: 'integrated.fontSize',
  LineHeight: 'integrated.lineHeight',
  Scrollback: 'integrated.scrollback',
} as const;
