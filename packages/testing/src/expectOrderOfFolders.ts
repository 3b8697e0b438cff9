import { globSync, readFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import { expect } from 'vitest';

/** Expects that each folder in `root` imports only from those that `lines` name before it. Tests may import anything. */
export function expectOrderOfFolders(root: string, lines: readonly string[]): void {
  const order = lines.flatMap(line => line.split(' '));
  const folderOf = (path: string): string => path.split(sep, 1)[0] ?? '';
  const sources = globSync('*/**/*.{ts,svelte}', { cwd: root, exclude: ['**/*.{test,fixture}.ts'] });
  expect(new Set(sources.map(folderOf))).toEqual(new Set(order));
  const wrong = sources.flatMap(path =>
    [...readFileSync(join(root, path), 'utf-8').matchAll(/\b(?:from|import) ?\(?'(\.[^']+)'/g)]
      .map(([, imported = '']) => relative(root, join(root, dirname(path), imported)))
      .filter(imported => order.indexOf(folderOf(imported)) > order.indexOf(folderOf(path)))
      .map(imported => `${path} imports ${imported}`),
  );
  expect(wrong).toEqual([]);
}
