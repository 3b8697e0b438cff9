/** Where work shows its progress: on the application's icon, or in the list of tasks. */
export const ProgressLocation = { APP_ICON: 1, TASK_WIDGET: 2, 1: 'APP_ICON', 2: 'TASK_WIDGET' } as const;
export type ProgressLocation = 1 | 2;

export const InputBoxValidationSeverity = {
  Info: 1,
  Warning: 2,
  Error: 3,
  1: 'Info',
  2: 'Warning',
  3: 'Error',
} as const;
export type InputBoxValidationSeverity = 1 | 2 | 3;

export const QuickPickItemKind = { Separator: -1, Default: 0, [-1]: 'Separator', 0: 'Default' } as const;
export type QuickPickItemKind = -1 | 0;

export const StatusBarAlignLeft = 'LEFT';
export const StatusBarAlignRight = 'RIGHT';
export type StatusBarAlignment = typeof StatusBarAlignLeft | typeof StatusBarAlignRight;
export const StatusBarItemDefaultPriority = 0;
