import type { StatusBarRegistry } from './StatusBarRegistry.ts';

type Entry = Parameters<StatusBarRegistry['setEntry']>;

const link = (id: string, priority: number, tooltip: string, icon: string): Entry => [
  id,
  false,
  priority,
  undefined,
  tooltip,
  icon,
  true,
  id,
];

/** The application's own entries at the right end of the status bar; each runs the command of its id. */
export const statusBarLinks: readonly Entry[] = [
  link('help', -1, 'Help', 'fa fa-question-circle'),
  link('troubleshooting', 0, 'Troubleshooting', 'fa fa-crosshairs'),
  link('feedback', 0, 'Share your feedback', 'fa fa-comment'),
];
