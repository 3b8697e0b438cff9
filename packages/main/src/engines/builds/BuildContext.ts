import { existsSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { isAbsolute, join, posix, resolve, sep } from 'node:path';
import { errorCode } from '../../errors/errorCode.ts';
import { hasLinks } from './hasLinks.ts';
import { IgnoreRules } from './IgnoreRules.ts';
import { listFolder } from './listFolder.ts';
import { type IgnoreFile, readIgnoreFile } from './readIgnoreFile.ts';

export const IGNORE_FILES = ['.containerignore', '.dockerignore'];

/** The folder that an image is built from, with the Containerfile that says how. */
export class BuildContext {
  private constructor(
    readonly folder: string,
    /** Its path in the folder; nothing where it lies elsewhere. */
    readonly containerfilePath: string | undefined,
    readonly containerfile: string,
    readonly ignoreFile: IgnoreFile | undefined,
  ) {}

  static async open(folder: string, containerfile = findContainerfile(folder)): Promise<BuildContext> {
    const isFolder = await stat(folder).then(
      found => found.isDirectory(),
      () => false,
    );
    if (!isFolder) throw new Error(`There is no folder ${folder} to build from.`);

    const path = containerfile.replaceAll(sep, '/');
    const isInside = !isOutside(folder, path);
    const location = isInside ? join(folder, path) : resolve(folder, path);
    const content = await readContainerfile(location);
    // Its own rules take the place of the folder's.
    const ignoreFiles = [
      ...IGNORE_FILES.map(name => location + name),
      ...IGNORE_FILES.map(name => join(folder, name)),
    ];
    let ignoreFile: IgnoreFile | undefined;
    for (const file of ignoreFiles) ignoreFile ??= await readIgnoreFile(file, folder);
    return new BuildContext(
      folder,
      isInside ? posix.join('.', path.replace(/^\/+/, '')) : undefined,
      content,
      ignoreFile,
    );
  }

  /** The paths of all that may come into the image; where it can, only of what these patterns name. */
  async *list(signal?: AbortSignal, wanted: readonly string[] = []): AsyncGenerator<string> {
    const rules = [IgnoreRules.parse(this.ignoreFile?.patterns ?? '')];
    const others = IgnoreRules.allBut(wanted);
    if (wanted.length > 0 && !(await hasLinks(this.folder, others))) rules.push(others);
    yield* listFolder(this.folder, rules, signal);
  }
}

function findContainerfile(folder: string): string {
  return existsSync(join(folder, 'Dockerfile')) ? 'Dockerfile' : 'Containerfile';
}

/** From one drive of Windows no relative path leads to another. */
function isOutside(folder: string, path: string): boolean {
  return path.startsWith('../') || (isAbsolute(path) && !existsSync(join(folder, path)));
}

async function readContainerfile(path: string): Promise<string> {
  try {
    return await readFile(path, 'utf-8');
  } catch (error: unknown) {
    if (errorCode(error) !== 'ENOENT') throw error;
    throw new Error(`There is no Containerfile at ${path}.`, { cause: error });
  }
}
