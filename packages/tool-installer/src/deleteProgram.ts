import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { env, process } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { isThere } from './isThere.ts';

/** Deletes a program that the extension has downloaded, if it is there. */
export async function deleteFile(path: string): Promise<void> {
  try {
    await rm(path, { force: true });
  } catch (error: unknown) {
    const code = error instanceof Error && 'code' in error ? error.code : undefined;
    if (code !== 'EACCES' && code !== 'EPERM') throw error;
    await deleteExecutableAsAdmin(path);
  }
}

/** Deletes a program for which the user has to give the rights, if it is there. */
export async function deleteExecutableAsAdmin(path: string): Promise<void> {
  try {
    await process.exec(env.isWindows ? 'del' : 'rm', [path], { isAdmin: true });
    // On Windows the command ends well, too, when it has deleted nothing.
    if (env.isWindows && existsSync(path)) throw new Error(`${path} is in use. End it, then try again`);
  } catch (error: unknown) {
    if (!(await isThere(path))) return;
    console.error(`Failed to uninstall '${path}': ${messageOf(error)}`);
    throw error;
  }
}
