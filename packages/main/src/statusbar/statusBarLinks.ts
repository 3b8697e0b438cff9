import type { StatusBarEntryOptions } from './StatusBarRegistry.ts';

/** The application's own entries at the right end of the status bar; each runs the command of its id. */
export const statusBarLinks: Readonly<Record<string, StatusBarEntryOptions>> = {
  help: { priority: -1, tooltip: 'Help', iconClass: 'fa fa-question-circle', command: 'help' },
  troubleshooting: {
    tooltip: 'Troubleshooting',
    iconClass: 'fa fa-crosshairs',
    command: 'troubleshooting',
  },
  feedback: { tooltip: 'Share your feedback', iconClass: 'fa fa-comment', command: 'feedback' },
};
