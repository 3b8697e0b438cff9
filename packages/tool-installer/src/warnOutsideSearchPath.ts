import { dirname } from 'node:path';
import { env, window } from '@velkor-desktop/api';

/** Tells the user when terminals don't look where the program has been installed. */
export async function warnOutsideSearchPath(program: string, toolName: string): Promise<void> {
  const folder = dirname(program);
  const { PATH = '', FLATPAK_ID } = process.env;
  if (!env.isLinux || FLATPAK_ID || PATH.includes(folder)) return;
  const text = `The ${toolName} binary has been installed into ${folder} but it is not in the system path.`;
  await window.showWarningMessage(
    `${text} You should add it manually if you want to use ${toolName} from cli.`,
    'OK',
  );
}
