import { join } from 'node:path';

/** The folder of an extension that brings what no built-in one does, for `--extension-folder`. */
export const acmeExtension = join(import.meta.dirname, 'acmeExtension');
