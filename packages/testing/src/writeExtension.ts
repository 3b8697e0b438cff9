/*
 * Puts a small extension on disk for tests: a `package.json` with defaults and the main module
 * that it names.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/** Writes an extension's manifest and main module. Answers the folder. */
export async function writeExtension(
  folder: string,
  manifest: Record<string, unknown>,
  code = '',
): Promise<string> {
  const name = manifest.name ?? 'sample';
  // The caller's manifest is spread last and so wins over each default; another `main` also moves
  // where the code is written.
  const content = {
    name,
    publisher: 'acme',
    displayName: `Acme ${name}`,
    description: 'For tests',
    version: '1.0.0',
    engines: { 'velkor-desktop': '^0.0.1' },
    main: './dist/extension.cjs',
    ...manifest,
  };
  const main = join(folder, content.main);
  await mkdir(dirname(main), { recursive: true });
  await writeFile(main, code);
  await writeFile(join(folder, 'package.json'), JSON.stringify(content));
  return folder;
}
