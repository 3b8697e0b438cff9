import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { rolldown } from 'rolldown';
import { dts } from 'rolldown-plugin-dts';
import { packFolder } from './packFolder.ts';

const ROOT = resolve(import.meta.dirname, '..', '..');

/** What the application's own packages know needs none of them; the types of the engine's objects are others' work. */
const EXTERNAL = { dockerode: '@types/dockerode' };

/** With it editors check an extension's manifest. */
const SCHEMA = 'extension-schema.json';

/**
 * Packs the API for those who write extensions elsewhere: only types and the manifest's schema, since the application brings
 * the module itself. Answers the path of the package in the folder.
 */
export async function packApi(folder: string, manifestSchema: object): Promise<string> {
  const contents = await mkdtemp(join(tmpdir(), 'velkor-desktop-api-'));
  try {
    const bundle = await rolldown({
      input: { index: join(ROOT, 'src', 'index.d.ts') },
      cwd: ROOT,
      external: Object.keys(EXTERNAL),
      // It warns of packages from which nothing is taken.
      logLevel: 'silent',
      plugins: [dts({ dtsOnly: true, generator: 'oxc', cwd: ROOT })],
    });
    await bundle.write({ dir: contents });
    await bundle.close();

    const { name, version, description, devDependencies } = JSON.parse(
      await readFile(join(ROOT, 'package.json'), 'utf-8'),
    );
    const manifest = {
      name,
      version,
      description,
      license: 'Apache-2.0',
      types: './index.d.ts',
      exports: {
        '.': { types: './index.d.ts' },
        './package.json': './package.json',
        [`./${SCHEMA}`]: `./${SCHEMA}`,
      },
      dependencies: Object.fromEntries(
        Object.values(EXTERNAL).map(dependency => [dependency, `^${devDependencies[dependency]}`]),
      ),
    };
    await writeFile(join(contents, 'package.json'), JSON.stringify(manifest, undefined, 2));
    await writeFile(join(contents, SCHEMA), JSON.stringify(manifestSchema, undefined, 2));
    await cp(join(ROOT, 'README.md'), join(contents, 'README.md'));
    return await packFolder(contents, folder);
  } finally {
    await rm(contents, { recursive: true, force: true });
  }
}
