import { realpath, stat } from 'node:fs/promises';
import { env, process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';

/** The engine's programs on the search path. One that is there under several names counts once. */
export async function findVelkorInstallations(): Promise<string[]> {
  const found = new Map<string, { listedPath: string; inode: number }>();
  for (const listedPath of await listOnSearchPath()) {
    try {
      const path = await realpath(listedPath);
      const file = await stat(path);
      if (!file.isFile()) continue;
      // The file's own path says more than that of a link to it.
      if (!found.has(path) || listedPath === path) found.set(path, { listedPath, inode: file.ino });
    } catch {
      // It has gone, or isn't the user's to see.
    }
  }
  const inodes = new Set<number>();
  const isFirst = (inode: number) => env.isWindows || (!inodes.has(inode) && inodes.add(inode));
  return [...found.values()].filter(({ inode }) => isFirst(inode)).map(({ listedPath }) => listedPath);
}

async function listOnSearchPath(): Promise<string[]> {
  const [program, ...args] = env.isWindows ? ['where', 'velkor'] : ['which', '-a', 'velkor'];
  try {
    const { stdout } = await askProgram(token => process.exec(program, args, { token }));
    return stdout
      .split('\n')
      .map(line => line.trim())
      .filter(Boolean);
  } catch (error: unknown) {
    console.warn('Failed to detect velkor installations:', error);
    return [];
  }
}
