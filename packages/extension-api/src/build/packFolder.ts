import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';

/** Makes a package of what is in a folder. Answers its path in the other one. */
export async function packFolder(contents: string, destination: string): Promise<string> {
  const args = ['pack', contents, '--json', '--pack-destination', destination];
  const { stdout } = await promisify(execFile)('npm', args);
  const [{ filename }] = JSON.parse(stdout);
  return join(destination, filename);
}
