import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { readFileIfThere } from './readFileIfThere.ts';
import { type ReplaceFileOptions, replaceFile } from './replaceFile.ts';

interface ChangeFileOptions extends Pick<ReplaceFileOptions, 'mode'> {
  /** Of the folders that are made for it. */
  folderMode?: number;
}

/**
 * Changes a file that other programs change, too. When one of them writes it meanwhile, the change is made to what it says then.
 *
 * @param change gets nothing when there is no file, and answers nothing to leave everything as it is
 */
export async function changeFile(
  path: string,
  change: (text: string | undefined) => string | undefined,
  { mode, folderMode }: ChangeFileOptions = {},
): Promise<void> {
  for (;;) {
    const text = await readFileIfThere(path);
    const changed = change(text);
    if (changed === undefined || changed === text) return;
    await mkdir(dirname(path), { recursive: true, mode: folderMode });
    const isCurrent = async (): Promise<boolean> => (await readFileIfThere(path)) === text;
    if (await replaceFile(path, changed, { mode, isCurrent })) return;
  }
}
