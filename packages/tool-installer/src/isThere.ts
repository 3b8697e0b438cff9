import { existsSync } from 'node:fs';
import { env, process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';

/** Whether a file or folder of the system exists. When the application runs in a sandbox, that has other ones. */
export async function isThere(path: string): Promise<boolean> {
  if (env.isWindows) return existsSync(path);
  return askProgram(token => process.exec('test', ['-e', path], { token })).then(
    () => true,
    () => false,
  );
}
