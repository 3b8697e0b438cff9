import { readdir, readlink } from 'node:fs/promises';
import { join, posix, sep } from 'node:path';
import { IgnoreRules } from './IgnoreRules.ts';

/** Leaves out of a folder all but what these patterns name, and what links lead to on the way there. */
export async function ignoreUnwanted(folder: string, patterns: readonly string[]): Promise<IgnoreRules> {
  const wanted = new Set(patterns);
  for (;;) {
    const rules = IgnoreRules.allBut(wanted);
    const { size } = wanted;
    for await (const link of findLinks(folder, rules)) {
      const target = (await readlink(join(folder, link))).replaceAll(sep, '/');
      // As for the engine, nothing lies above the folder.
      for (const path of [link, posix.resolve('/', posix.dirname(link), target)]) {
        wanted.add(path === '/' ? '**' : path.replace(/[*?[\\]/g, '?'));
      }
    }
    if (wanted.size === size) return rules;
  }
}

/** The links that are named, or that something named may lie behind. */
async function* findLinks(folder: string, rules: IgnoreRules, parent = ''): AsyncGenerator<string> {
  for (const entry of await readdir(join(folder, parent), { withFileTypes: true })) {
    const inner = rules.enter(entry.name);
    const path = posix.join(parent, entry.name);
    if (!inner.hasExceptions) continue;
    if (entry.isSymbolicLink()) yield path;
    else if (entry.isDirectory() && inner.isIgnored) yield* findLinks(folder, inner, path);
  }
}
