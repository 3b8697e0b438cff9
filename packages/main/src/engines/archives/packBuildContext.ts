import { existsSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { join, posix, sep } from 'node:path';
import type { Readable } from 'node:stream';
import createDockerignore from '@balena/dockerignore';
import { errorCode } from '../../errors/errorCode.ts';
import { packFolder } from './packFolder.ts';

const IGNORE_FILES = ['.containerignore', '.dockerignore'];

interface BuildContext {
  archive: Readable;
  /** The Containerfile's path in the archive. */
  containerFile?: string;
}

/** Packs the folder that an image is built from. A Containerfile that isn't in it gets a place there. */
export async function packBuildContext(folder: string, containerFile?: string): Promise<BuildContext> {
  const path = containerFile?.replaceAll(sep, '/');
  const context = { entries: await listContext(folder, path), isDeep: false };
  if (!path?.startsWith('../')) return { archive: packFolder(folder, context), containerFile: path };

  const content = await readFile(join(folder, path), 'utf-8');
  let number = 0;
  while (existsSync(join(folder, `Containerfile.${number}`))) number++;
  const name = `Containerfile.${number}`;
  return {
    archive: packFolder(folder, { ...context, addition: { name, content } }),
    containerFile: `./${name}`,
  };
}

/** What is in the folder, but for what its owner keeps out of images. */
async function listContext(folder: string, containerFile = 'Dockerfile'): Promise<readonly string[]> {
  const patterns = await readFirst(IGNORE_FILES.map(name => join(folder, name)));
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
    const paths: string[] = [];
    for (const entry of await readdir(join(folder, parent), { withFileTypes: true })) {
      const path = posix.join(parent, entry.name);
      const isKept = needed.includes(path) || !rules.ignores(path);
      const content = entry.isDirectory() && (isKept || mayHoldKept(path)) ? await list(path) : [];
      if (isKept || content.length > 0) paths.push(path, ...content);
    }
    return paths;
  };
  // Alone, a name that begins with "@" would mean what is in an archive.
  return ['.', ...(await list('.')).map(path => `./${path}`)];
}

async function readFirst(paths: string[]): Promise<string> {
  for (const path of paths) {
    try {
      return await readFile(path, 'utf-8');
    } catch (error: unknown) {
      if (errorCode(error) !== 'ENOENT') throw error;
    }
  }
  return '';
}
