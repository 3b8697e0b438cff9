import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, dirname, join, sep } from 'node:path';
import { build } from 'vite';
import { isPlaceholder } from '../packages/core-api/src/isPlaceholder.ts';
import { FileLock } from '../packages/shell/src/FileLock.ts';
import { addressesFile, fillInAddresses } from './build/fillInAddresses.mjs';
import { requireWritable, root } from './setup.mjs';

const STAMP = '.inputs';
/** Building all takes ten seconds, and many times that on a busy machine. */
const LONGEST_BUILD = 600_000;
const ENGINE_EXTENSION = 'extensions/velkor';
const ENGINE_RELEASES = 'https://engine-code.velkor.example';

/** The sources have placeholders in the place of the publisher's addresses. */
const fillIn = {
  name: 'fill-in-addresses',
  transform: {
    order: 'pre',
    filter: { code: 'velkor.example' },
    handler: code => ({ code: fillInAddresses(code), map: null }),
  },
};

/** Our packages, by name. Their folders are written with slashes, on Windows too. */
const packages = new Map(
  globSync('{packages,extensions}/*/package.json', { cwd: root }).map(file => {
    const { name, dependencies = {} } = JSON.parse(readFileSync(join(root, file), 'utf-8'));
    const folder = dirname(file).replaceAll(sep, '/');
    return [name, { folder, dependencies: Object.keys(dependencies) }];
  }),
);

/** Every package with a `vite.config.ts` is built into `dist/<its folder's name>`. */
const targets = [...packages.values()].filter(({ folder }) =>
  existsSync(join(root, folder, 'vite.config.ts')),
);

/**
 * Builds the targets whose files changed since their last build; answers their folders. Who asks while another process
 * builds, such as a second start, waits for that.
 */
export async function buildChanged() {
  if (findStale().length === 0) return [];
  requireWritable(join(root, 'dist'));
  console.log('Building what has changed…');
  const lock = new FileLock(join(root, 'dist', 'lock', 'build.lock'));
  if (!(await lock.take(LONGEST_BUILD))) throw new Error('Another process builds the application for ever');
  try {
    if (hasInstallers() && findStale().some(({ folder }) => folder === ENGINE_EXTENSION))
      await downloadEngine();
    const stale = findStale();
    await Promise.all(stale.map(buildTarget));
    return stale.map(({ folder }) => folder);
  } finally {
    lock.release();
  }
}

function findStale() {
  return targets
    .map(target => ({
      folder: target.folder,
      output: join(root, 'dist', basename(target.folder)),
      inputs: fingerprint(target),
    }))
    .filter(({ output, inputs }) => {
      const stamp = join(output, STAMP);
      return !existsSync(stamp) || readFileSync(stamp, 'utf-8') !== inputs;
    });
}

/** Whether the engine has installers for this system, and the publisher has entered where they are. */
function hasInstallers() {
  return process.platform !== 'linux' && !isPlaceholder(fillInAddresses(ENGINE_RELEASES));
}

/** The engine's installers go with its extension. Without them all else works, and their download says why it failed. */
async function downloadEngine() {
  const script = join(root, 'scripts', 'downloadEngine.mjs');
  await once(spawn(process.execPath, [script], { stdio: 'inherit' }), 'close');
}

async function buildTarget({ folder, output, inputs }) {
  // The tests ask for a build, too, and would leave the page's slower development build behind.
  process.env.NODE_ENV = 'production';
  await build({
    root: join(root, folder),
    logLevel: 'warn',
    plugins: [fillIn],
    build: {
      outDir: output,
      emptyOutDir: true,
      // On a busy machine they would warn of every build.
      rolldownOptions: { checks: { bundlerTimings: false } },
    },
  });
  const manifest = join(output, 'package.json');
  if (existsSync(manifest)) writeFileSync(manifest, fillInAddresses(readFileSync(manifest, 'utf-8')));
  writeFileSync(join(output, STAMP), inputs);
}

/** Changes with every change to a file of the package, or of a package of ours that it depends on. */
function fingerprint(target) {
  const needed = new Set([target]);
  // What is added on the way is visited, too.
  for (const { dependencies } of needed) {
    for (const name of dependencies) if (packages.has(name)) needed.add(packages.get(name));
  }
  const hash = createHash('sha256');
  for (const file of [join(root, 'package-lock.json'), addressesFile, import.meta.filename]) {
    hash.update(readFileSync(file));
  }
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
