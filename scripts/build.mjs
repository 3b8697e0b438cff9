import { createHash } from 'node:crypto';
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { build } from 'vite';
import { root } from './setup.mjs';

const STAMP = '.inputs';

/** Every package with a `vite.config.ts` is built into `dist/<its folder's name>`. */
const targets = globSync('{packages,extensions}/*/vite.config.ts', { cwd: root }).map(dirname);

const packages = new Map(
  globSync('{packages,extensions}/*/package.json', { cwd: root }).map(file => {
    const manifest = JSON.parse(readFileSync(join(root, file), 'utf-8'));
    return [manifest.name, { folder: dirname(file), dependencies: Object.keys(manifest.dependencies ?? {}) }];
  }),
);

/** Builds the targets whose files changed since their last build; answers their folders. */
export async function buildChanged(options = {}) {
  const stale = targets
    .map(target => ({ target, output: join(root, 'dist', basename(target)), inputs: fingerprint(target) }))
    .filter(({ output, inputs }) => {
      const stamp = join(output, STAMP);
      return !existsSync(stamp) || readFileSync(stamp, 'utf-8') !== inputs;
    });
  await Promise.all(
    stale.map(async ({ target, output, inputs }) => {
      await build({
        root: join(root, target),
        logLevel: 'warn',
        ...options,
        build: { outDir: output, emptyOutDir: true, ...options.build },
      });
      writeFileSync(join(output, STAMP), inputs);
    }),
  );
  return stale.map(({ target }) => target);
}

/** Changes with every change to a file of the package, or of a package of ours that it depends on. */
function fingerprint(target) {
  const folders = new Set();
  const add = folder => {
    if (folders.has(folder)) return;
    folders.add(folder);
    const found = [...packages.values()].find(entry => entry.folder === folder);
    for (const name of found?.dependencies ?? []) {
      const dependency = packages.get(name);
      if (dependency) add(dependency.folder);
    }
  };
  add(target);
  const hash = createHash('sha256').update(readFileSync(join(root, 'package-lock.json')));
  for (const folder of [...folders].sort()) {
    const files = globSync(`${folder}/**/*`, { cwd: root, exclude: file => file.includes('node_modules') });
    for (const file of files.sort()) {
      const stats = statSync(join(root, file));
      if (stats.isFile()) hash.update(`${file}:${stats.size}:${stats.mtimeMs}\n`);
    }
  }
  return hash.digest('hex');
}

if (process.argv[1] === import.meta.filename) {
  const built = await buildChanged();
  if (built.length > 0) console.log(`Built ${built.join(', ')}`);
}
