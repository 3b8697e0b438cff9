import type { ProcessNamespace } from '@velkor-desktop/api';
import { Exec } from '../exec/Exec.ts';
import { createTestHost } from './createTestHost.ts';

/** Runs real programs for an extension, as the application does, with the given variables beside the tests' own. */
export function createTestExec(env: NodeJS.ProcessEnv = {}): ProcessNamespace['exec'] {
  const exec = new Exec(
    { proxy: undefined, isEnabled: () => false },
    createTestHost({ env: { ...process.env, ...env } }),
    { run: () => Promise.reject(new Error('This is no Windows')) },
  );
  return (command, args, options) => exec.exec(command, args, options);
}
