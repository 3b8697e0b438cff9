import { join } from 'node:path';

/** The text of a shell script that behaves as the program `kind`. */
export function kindProgram(): string {
  return `#!/bin/sh\nexec '${process.execPath}' '${join(import.meta.dirname, 'runKind.ts')}' "$@"\n`;
}
