import { PRINT_SHELL_NUMBER } from './ShellNumber.ts';

/** Opens the better shell where the container has it. */
export const shellCommand = [
  '/bin/sh',
  '-c',
  `${PRINT_SHELL_NUMBER}; command -v bash >/dev/null 2>&1 && exec bash; exec sh`,
];

/** Ends a shell whose terminal has gone, from outside. */
export function hangUpCommand(shellNumber: string): string[] {
  return ['/bin/sh', '-c', `kill -HUP ${shellNumber}`];
}
