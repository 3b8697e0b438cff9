import { mkdir } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';

/** A folder for files that `kind` reads. That runs outside of a sandboxed application, which has temporary files of its own. */
export async function getTempDir(): Promise<string> {
  const { FLATPAK_ID, XDG_CACHE_HOME } = process.env;
  if (!FLATPAK_ID) return tmpdir();
  const folder = join(XDG_CACHE_HOME || join(homedir(), '.cache'), 'kind-tmp');
  await mkdir(folder, { recursive: true });
  return folder;
}
