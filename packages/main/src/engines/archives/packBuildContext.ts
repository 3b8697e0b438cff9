import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join, sep } from 'node:path';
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
  const ignore = await readIgnoreFile(folder, path);
  if (!path?.startsWith('../')) return { archive: packFolder(folder, { ignore }), containerFile: path };

  const content = await readFile(join(folder, path), 'utf-8');
  let number = 0;
  while (existsSync(join(folder, `Containerfile.${number}`))) number++;
  const name = `Containerfile.${number}`;
  return { archive: packFolder(folder, { ignore, addition: { name, content } }), containerFile: `./${name}` };
}

/** What the folder's owner keeps out of images. */
async function readIgnoreFile(
  folder: string,
  containerFile: string | undefined,
): Promise<((path: string) => boolean) | undefined> {
  const patterns = await readFirst(IGNORE_FILES.map(name => join(folder, name)));
  if (patterns === undefined) return undefined;
  const rules = createDockerignore().add(patterns);
  const exceptions = patterns
    .split('\n')
    .filter(line => line.startsWith('!'))
    .map(line => line.slice(1).trim().replace(/^\//, ''));
  // The engine needs the first, and takes them out itself.
  const kept = [...IGNORE_FILES, (containerFile ?? 'Dockerfile').replace(/^\.\//, ''), ...exceptions];
  return path =>
    path !== '.' && rules.ignores(path) && !kept.some(other => `${other}/`.startsWith(`${path}/`));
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
