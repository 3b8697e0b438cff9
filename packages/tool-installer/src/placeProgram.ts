import { existsSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { temporaryPath } from '@velkor-desktop/system/abandonedFiles';
import { moveFile } from '@velkor-desktop/system/moveFile';

/** Gives a program its name, also when another one has that. */
export async function placeProgram(program: string, target: string): Promise<void> {
  const isPlaced = await rename(program, target).then(
    () => true,
    () => false,
  );
  if (isPlaced) return;
  // Windows lets one that runs be moved away, but not be replaced.
  const former = existsSync(target) ? temporaryPath(target) : undefined;
  if (former) await moveFile(target, former);
  try {
    await moveFile(program, target);
  } catch (error: unknown) {
    if (former) await moveFile(former, target);
    throw error;
  }
  // While it runs it can't be removed: the next one that gets a name here does that.
  if (former) await rm(former, { force: true }).catch(() => undefined);
}
