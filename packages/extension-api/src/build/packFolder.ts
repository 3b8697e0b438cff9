import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';

const run = promisify(execFile);

/** Makes a package of what is in a folder. Answers its path in the other one. */
export async function packFolder(contents: string, destination: string): Promise<string> {
  const args = ['pack', contents, '--json', '--pack-destination', destination];
  // On Windows `npm` is a batch file, which only a shell runs. Its own scripts are told where the program itself is.
  const program = process.platform === 'win32' ? process.env.npm_execpath : undefined;
  const { stdout } = await (program ? run(process.execPath, [program, ...args]) : run('npm', args));
  const answer = JSON.parse(stdout);
  // Since npm 12 it is an object by the package's name, before a list.
  const [name = ''] = Object.keys(answer);
  return join(destination, answer[name].filename);
}
