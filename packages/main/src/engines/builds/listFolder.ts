import { Buffer, isUtf8 } from 'node:buffer';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { IgnoreRules } from './IgnoreRules.ts';

const NOTHING_IGNORED = IgnoreRules.parse('');

/**
 * The paths of all that is in a folder, each folder before its content and names in the order of their bytes, as engines want
 * them. What is ignored is left out, but for the folders that lead to an exception.
 */
export async function* listFolder(
  folder: string,
  rules: IgnoreRules = NOTHING_IGNORED,
  signal?: AbortSignal,
): AsyncGenerator<string> {
  signal?.throwIfAborted();
  const entries = await readdir(folder, { withFileTypes: true, encoding: 'buffer' });
  for (const entry of entries.sort((one, other) => Buffer.compare(one.name, other.name))) {
    const name = entry.name.toString();
    const inner = rules.enter(name);
    const path = join(folder, name);
    if (!isUtf8(entry.name)) {
      if (inner.isIgnored) continue;
      throw new Error(
        `The name of ${path} isn't in UTF-8, which images need. Rename it, or keep it out with a .dockerignore file.`,
      );
    }
    if (!inner.isIgnored) yield name;
    if (!entry.isDirectory() || (inner.isIgnored && !inner.hasExceptions)) continue;
    let isListed = !inner.isIgnored;
    for await (const child of listFolder(path, inner, signal)) {
      if (!isListed) yield name;
      isListed = true;
      yield `${name}/${child}`;
    }
  }
}
