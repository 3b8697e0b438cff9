import type { ConsoleLogEntry } from '../console-log-entry.ts';
import { area } from './area.ts';
import { bridged } from './operation.ts';

export const troubleshooting = area(
  'troubleshooting',
  {
    /** Saves the system's logs and the page's console where the user wants them, and resolves with the files' names. */
    troubleshootingSaveLogs: bridged<[], string[], [consoleLogs: ConsoleLogEntry[]]>(),
    /** What the page's console has printed; no request is made. */
    getDevtoolsConsoleLogs: bridged<[], ConsoleLogEntry[], [], never>(),
  },
  'troubleshooting',
);
