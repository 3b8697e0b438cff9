import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { type AsyncUnzipOptions, type Unzipped, unzip } from 'fflate';
import { isInside } from '../../files/isInside.ts';

const unzipAsync = promisify<Uint8Array, AsyncUnzipOptions, Unzipped>(unzip);

/** Puts the files of an extension's package into a folder. Fails when one of them would lie elsewhere. */
export async function unpackExtension(packagePath: string, folder: string): Promise<void> {
  const files = Object.entries(await unzipAsync(await readFile(packagePath), {}));
  const stray = files.find(([name]) => !name.endsWith('/') && !isInside(folder, join(folder, name)));
  if (stray) throw new Error(`${packagePath} holds a file that would leave its folder: ${stray[0]}`);
  await mkdir(folder, { recursive: true });
  for (const [name, content] of files) {
    const path = join(folder, name);
    if (name.endsWith('/')) continue;
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, content);
  }
}
