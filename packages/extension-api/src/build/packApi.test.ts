/*
 * Packs the API and the types of the engine's extension, unpacks both into a temporary folder, and
 * tests them there as an author would have them. That setup runs once, before the tests, which
 * share its folders. The last tests turn to `packFolder` itself and how it finds and understands
 * npm.
 */
import { execFile } from 'node:child_process';
import { chmod, mkdir, mkdtemp, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { packApi } from './packApi.ts';
import { packFolder } from './packFolder.ts';

const ROOT = resolve(import.meta.dirname, '..', '..', '..', '..');
const run = promisify(execFile);

/** Where an author works who has nothing but the package and what it depends on. */
const home = await mkdtemp(join(tmpdir(), 'velkor-desktop-author-'));
// Covers the folders that the tests make, too, since all of them lie below this one.
afterAll(() => rm(home, { recursive: true }));

/**
 * The archive holds its files below one top folder, which `--strip-components=1` takes away, so
 * that `package.json` lands where module resolution looks for it.
 */
async function install(name: string, file: string): Promise<string> {
  const folder = join(home, 'node_modules', '@velkor-desktop', name);
  await mkdir(folder, { recursive: true });
  await run('tar', ['--extract', '--file', file, '--strip-components=1'], { cwd: folder });
  return folder;
}

const api = await install('api', await packApi(home, { title: 'Manifest' }));
const engineTypes = await packFolder(join(ROOT, 'extensions', 'velkor', 'api'), home);
await install('velkor-extension-api', engineTypes);
await symlink(join(ROOT, 'node_modules', '@types'), join(home, 'node_modules', '@types'));

test.concurrent.each([
  ['Node.js', 'commonjs', { module: 'node16' }],
  ['Node.js, as an ES module', 'module', { module: 'node16' }],
  ['a bundler', 'module', { module: 'esnext', moduleResolution: 'bundler' }],
  [
    'an older project',
    'commonjs',
    {
      module: 'commonjs',
      moduleResolution: 'node10',
      esModuleInterop: false,
      allowSyntheticDefaultImports: false,
      ignoreDeprecations: '6.0',
    },
  ],
])('what the README shows compiles for %s', async (_case, type, options) => {
  // Lies below `home`, so that the compiler finds `node_modules` by walking up. Each case needs
  // its own, as they run at the same time with different settings.
  const folder = await mkdtemp(join(home, 'extension-'));
  const readme = await readFile(join(api, 'README.md'), 'utf-8');
  const examples = [...readme.matchAll(/```ts\n(.*?)```/gs)].map(([, code = '']) => code);
  // Shows that the expression really found the README's examples.
  expect(examples[0]).toContain('activate');
  for (const [index, code] of examples.entries()) await writeFile(join(folder, `example${index}.ts`), code);
  // With `node16`, `type` decides whether the examples count as CommonJS or as ES modules.
  await writeFile(join(folder, 'package.json'), JSON.stringify({ type }));
  const compilerOptions = { ...options, target: 'es2022', strict: true, noEmit: true, types: [] };
  await writeFile(join(folder, 'tsconfig.json'), JSON.stringify({ compilerOptions }));
  const compiled = run(join(ROOT, 'node_modules', '.bin', 'tsc'), ['-p', folder]);
  // The compiler prints its complaints to the standard output and exits with a failure; catching
  // that gives the text itself, so a failing test shows them.
  await expect(compiled.catch(({ stdout }) => stdout)).resolves.toMatchObject({ stdout: '' });
});

test('the schema that the README names is there', async () => {
  const readme = await readFile(join(api, 'README.md'), 'utf-8');
  // Without a match the path is empty, and reading the folder `home` as a file fails the test.
  const [, path = ''] = /"\$schema": "(.*?)"/.exec(readme) ?? [];
  expect(JSON.parse(await readFile(join(home, path), 'utf-8'))).toEqual({ title: 'Manifest' });
});

test('the types of the engine’s extension ask no registry for the API, whose name anybody could take there', async () => {
  const folder = await mkdtemp(join(home, 'alone-'));
  await writeFile(join(folder, 'package.json'), '{}');
  // Offline, npm fails as soon as it needs a package that it has neither at hand nor in its cache.
  await expect(run('npm', ['install', '--offline', engineTypes], { cwd: folder })).resolves.toBeDefined();
});

test('packs on Windows, too, which has no program `npm` but a batch file', async () => {
  // Its scripts are told this, but these tests may have been started without it.
  const { stdout } = await run('npm', ['exec', '--call', 'echo "$npm_execpath"']);
  vi.stubEnv('npm_execpath', stdout.trim());
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  // Nothing can be found by name any more, so packing has to go by `npm_execpath`. This must come
  // after the call above, which still needs `npm` from the path.
  vi.stubEnv('PATH', '');
  onTestFinished(() => {
    platform.mockRestore();
    vi.unstubAllEnvs();
  });
  await expect(packFolder(api, home)).resolves.toMatch(/\.tgz$/);
});

test.each([
  ['a list, as up to npm 11', [{ filename: 'acme.tgz' }]],
  ['an object by name, as since npm 12', { '@acme/api': { filename: 'acme.tgz' } }],
])('finds the package when npm answers %s', async (_case, answer) => {
  const programs = await mkdtemp(join(home, 'programs-'));
  // Stands in for npm and packs nothing: it prints the answer, and only the file name read from it
  // is checked.
  await writeFile(join(programs, 'npm'), `#!/bin/sh\necho '${JSON.stringify(answer)}'`);
  await chmod(join(programs, 'npm'), 0o755);
  // Placed first, it wins over the real npm, while the rest of the path stays for what else is
  // needed.
  vi.stubEnv('PATH', `${programs}:${process.env.PATH}`);
  onTestFinished(() => void vi.unstubAllEnvs());
  await expect(packFolder(api, home)).resolves.toBe(join(home, 'acme.tgz'));
});
