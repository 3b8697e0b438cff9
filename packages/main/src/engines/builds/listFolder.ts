import { Buffer, isUtf8 } from 'node:buffer';
import { join } from 'node:path';
import type { IgnoreRules } from './IgnoreRules.ts';
import { readFolder } from './readFolder.ts';

/**
 * The paths of all that is in a folder, each folder before its content and names in the order of their bytes, as engines want
 * them. What any of the rules ignore is left out, but for the folders that lead to an exception.
 */
export async function* listFolder(
  folder: string,
  rules: readonly IgnoreRules[] = [],
  signal?: AbortSignal,
  isInner = false,
): AsyncGenerator<string> {
  signal?.throwIfAborted();
  const entries = await readFolder(folder, isInner);
  for (const entry of entries.sort((one, other) => Buffer.compare(one.name, other.name))) {
    const name = entry.name.toString();
    const inner = rules.map(place => place.enter(name));
    const isIgnored = inner.some(place => place.isIgnored);
    const path = join(folder, name);
    if (!isUtf8(entry.name)) {
      if (isIgnored) continue;
      throw new Error(
        `The name of ${path} isn't in UTF-8, which images need. Rename it, or keep it out with a .dockerignore file.`,
      );
    }
    if (!isIgnored) yield name;
    const isClosed = inner.some(place => place.isIgnored && !place.hasExceptions);
    if (!entry.isDirectory() || isClosed) continue;
    let isListed = !isIgnored;
    for await (const child of listFolder(path, inner, signal, true)) {
      if (!isListed) yield name;
      isListed = true;
      yield `${name}/${child}`;
    }
  }
}
