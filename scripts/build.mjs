import { createHash } from 'node:crypto';
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { build } from 'vite';
import { root } from './setup.mjs';

const STAMP = '.inputs';

/** Our packages, by name. */
const packages = new Map(
  globSync('{packages,extensions}/*/package.json', { cwd: root }).map(file => {
    const { name, dependencies = {} } = JSON.parse(readFileSync(join(root, file), 'utf-8'));
    return [name, { folder: dirname(file), dependencies: Object.keys(dependencies) }];
  }),
);

/** Every package with a `vite.config.ts` is built into `dist/<its folder's name>`. */
const targets = [...packages.values()].filter(({ folder }) =>
  existsSync(join(root, folder, 'vite.config.ts')),
);

/** Builds the targets whose files changed since their last build; answers their folders. */
export async function buildChanged() {
  const stale = targets
    .map(target => ({
      folder: target.folder,
      output: join(root, 'dist', basename(target.folder)),
      inputs: fingerprint(target),
    }))
    .filter(({ output, inputs }) => {
      const stamp = join(output, STAMP);
      return !existsSync(stamp) || readFileSync(stamp, 'utf-8') !== inputs;
    });
  await Promise.all(
    stale.map(async ({ folder, output, inputs }) => {
      await build({
        root: join(root, folder),
        logLevel: 'warn',
        build: {
          outDir: output,
          emptyOutDir: true,
          // On a busy machine they would warn of every build.
          rolldownOptions: { checks: { bundlerTimings: false } },
        },
      });
      writeFileSync(join(output, STAMP), inputs);
    }),
  );
  return stale.map(({ folder }) => folder);
}

/** Changes with every change to a file of the package, or of a package of ours that it depends on. */
function fingerprint(target) {
  const needed = new Set([target]);
  // What is added on the way is visited, too.
  for (const { dependencies } of needed) {
    for (const name of dependencies) if (packages.has(name)) needed.add(packages.get(name));
  }
  const hash = createHash('sha256').update(readFileSync(join(root, 'package-lock.json')));
  for (const folder of Array.from(needed, ({ folder }) => folder).sort()) {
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
