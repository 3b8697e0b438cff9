import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { type PackedFile, packFolder } from '../archives/packFolder.ts';
import { type BuildContext, IGNORE_FILES } from './BuildContext.ts';

interface PackedContext {
  archive: Readable;
  /** The Containerfile's path in the archive. */
  containerfile: string;
}

/** For engines that take what an image is built from as an archive. A Containerfile from elsewhere gets a place there. */
export async function packBuildContext(context: BuildContext, signal?: AbortSignal): Promise<PackedContext> {
  const { folder, ignoreFile } = context;
  const paths = new Set<string>();
  for await (const path of context.list(signal)) paths.add(path);

  const additions: PackedFile[] = [];
  if (ignoreFile) {
    // By this file the engine takes the Containerfile out again, and maybe more: it must hold the rules that count.
    for (const name of IGNORE_FILES) paths.delete(name);
    additions.push({ name: '.dockerignore', content: ignoreFile.content });
  }
  let containerfile = context.containerfilePath;
  if (containerfile) paths.add(containerfile);
  else {
    let number = 0;
    while (existsSync(join(folder, `Containerfile.${number}`))) number++;
    containerfile = `Containerfile.${number}`;
    additions.push({ name: containerfile, content: context.containerfile });
  }
  return { archive: packFolder(folder, paths, additions), containerfile };
}
