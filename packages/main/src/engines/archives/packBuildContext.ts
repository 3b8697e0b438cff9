import { existsSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { isAbsolute, join, posix, resolve, sep } from 'node:path';
import type { Readable } from 'node:stream';
import createDockerignore from '@balena/dockerignore';
import { errorCode } from '../../errors/errorCode.ts';
import { type PackFolderOptions, packFolder } from './packFolder.ts';

const IGNORE_FILES = ['.containerignore', '.dockerignore'];

interface BuildContext {
  archive: Readable;
  /** The Containerfile's path in the archive. */
  containerFile?: string;
}

/** Packs the folder that an image is built from. A Containerfile that isn't in it gets a place there. */
export async function packBuildContext(
  folder: string,
  containerFile?: string,
  signal?: AbortSignal,
): Promise<BuildContext> {
  const path = containerFile?.replaceAll(sep, '/');
  const context = await listContext(folder, path, signal);
  if (!path || !isOutside(folder, path)) return { archive: packFolder(folder, context), containerFile: path };

  const content = await readFile(resolve(folder, path), 'utf-8');
  let number = 0;
  while (existsSync(join(folder, `Containerfile.${number}`))) number++;
  const name = `Containerfile.${number}`;
  return {
    archive: packFolder(folder, { ...context, addition: { name, content } }),
    containerFile: `./${name}`,
  };
}

/** From one drive of Windows no relative path leads to another. */
function isOutside(folder: string, path: string): boolean {
  return path.startsWith('../') || (isAbsolute(path) && !existsSync(join(folder, path)));
}

/** What is in the folder, but for what its owner keeps out of images. */
async function listContext(
  folder: string,
  containerFile = 'Dockerfile',
  signal?: AbortSignal,
): Promise<Pick<PackFolderOptions, 'entries' | 'isDeep'>> {
  const patterns = await readFirst(IGNORE_FILES.map(name => join(folder, name)));
  // It may be a whole home folder.
  if (patterns === undefined) return { entries: ['.'] };
  const rules = createDockerignore({ ignorecase: false }).add(patterns);
  // The engine needs them, and takes them out itself.
  const needed = [...IGNORE_FILES, posix.normalize(containerFile)];
  const exceptions = patterns
    .split('\n')
    .filter(line => line.startsWith('!'))
    .map(line => posix.normalize(line.slice(1).trim()).replace(/^\//, ''));
  // Up to its first wildcard, a pattern says where it leads.
  const places = [...needed, ...exceptions].map(pattern => pattern.replace(/[*?[\\].*/, ''));
  const mayHoldKept = (path: string): boolean =>
    places.some(place => place.startsWith(`${path}/`) || `${path}/`.startsWith(place));

  const list = async (parent: string): Promise<string[]> => {
    signal?.throwIfAborted();
    const lists: string[][] = [];
    for (const entry of await readdir(join(folder, parent), { withFileTypes: true })) {
      const path = posix.join(parent, entry.name);
      const isKept = needed.includes(path) || !rules.ignores(path);
      const content = entry.isDirectory() && (isKept || mayHoldKept(path)) ? await list(path) : [];
      if (isKept || content.length > 0) lists.push([path], content);
    }
    return lists.flat();
  };
  // Alone, a name that begins with "@" would mean what is in an archive.
  const entries = (await list('.')).map(path => `./${path}`);
  return { entries: ['.', ...entries], isDeep: false };
}

async function readFirst(paths: string[]): Promise<string | undefined> {
  for (const path of paths) {
    try {
      return await readFile(path, 'utf-8');
    } catch (error: unknown) {
      if (errorCode(error) !== 'ENOENT') throw error;
    }
  }
  return undefined;
}
