import { existsSync } from 'node:fs';
import { extname, join } from 'node:path';
import { isBatchFile } from '../../exec/quoteForCmd.ts';
import type { LoginProgram } from '../kubeconfig/Kubeconfig.ts';

/** On Windows a login program can be a batch file, such as `aws.cmd` for `aws`. Only the system's shell runs these. */
export function withBatchFile(
  login: LoginProgram,
  environment: Readonly<Record<string, string>>,
): LoginProgram {
  const read = (name: string): string[] => {
    const [, list = ''] = Object.entries(environment).find(([key]) => key.toUpperCase() === name) ?? [];
    return list.split(';').filter(Boolean);
  };
  const { command, args } = login;
  // Other systems have no such endings.
  const names = read('PATHEXT').map(ending => command + ending);
  if (names.length > 0 && extname(command)) names.unshift(command);
  const folders = /[\\/]/.test(command) ? [''] : read('PATH');
  const file = folders.flatMap(folder => names.map(name => join(folder, name))).find(existsSync);
  if (!file || !isBatchFile(file)) return login;
  // With `call` the shell leaves the quotes around words where they are.
  return { ...login, command: 'cmd.exe', args: ['/d', '/c', 'call', command, ...(args ?? [])] };
}
