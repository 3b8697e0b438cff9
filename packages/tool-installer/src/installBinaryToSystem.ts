import { copyFile, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { env, process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { removeAbandonedFiles, temporaryPath } from '@velkor-desktop/system/abandonedFiles';
import { quoteForShell } from '@velkor-desktop/system/quoteForShell';
import { getSystemBinaryPath } from './getSystemBinaryPath.ts';
import { isThere } from './isThere.ts';
import { placeProgram } from './placeProgram.ts';

/** Copies a program to where it can be run from every terminal, and answers that path. The user is asked for the rights. */
export async function installBinaryToSystem(binaryPath: string, binaryName: string): Promise<string> {
  if (!env.isWindows) await makeExecutable(binaryPath);
  const target = getSystemBinaryPath(binaryName);
  if (env.isWindows) {
    // The folder is the user's own.
    await copyProgram(binaryPath, target);
    return target;
  }
  try {
    await copyAsAdmin(binaryPath, target);
  } catch (error: unknown) {
    console.error(`Failed to install '${binaryName}' binary: ${messageOf(error)}`);
    throw error;
  }
  console.log(`Successfully installed '${binaryName}' binary.`);
  return target;
}

async function copyProgram(binaryPath: string, target: string): Promise<void> {
  await removeAbandonedFiles(target);
  const copy = temporaryPath(target);
  try {
    await copyFile(binaryPath, copy);
    await placeProgram(copy, target);
  } finally {
    await rm(copy, { force: true });
  }
}

async function makeExecutable(binaryPath: string): Promise<void> {
  try {
    await process.exec('chmod', ['+x', binaryPath]);
  } catch (error: unknown) {
    throw new Error(`Error making binary executable: ${messageOf(error)}`, { cause: error });
  }
  console.log(`Made ${binaryPath} executable`);
}

async function copyAsAdmin(binaryPath: string, target: string): Promise<void> {
  const folder = dirname(target);
  const isFolderThere = await isThere(folder);
  if (isFolderThere) await checkSpace(binaryPath, folder);
  if (env.isMac) {
    // macOS remembers a program's signature by its file, and would kill one that another was written into at each start.
    const copy = temporaryPath(target);
    const replace = ['cp', '-f', binaryPath, copy, '&&', 'mv', '-f', copy, target];
    const createFolder = isFolderThere ? [] : ['mkdir', '-p', folder, '&&'];
    // Only the administrator can remove a copy that didn't get its place.
    const cleanUp = ['trap', `rm -f ${quoteForShell(copy)}`, 'EXIT', '&&'];
    // These words become a line for the shell.
    await process.exec('umask', ['022', '&&', ...cleanUp, ...createFolder, ...replace], { isAdmin: true });
  } else {
    // Forced, since a program that runs can't be written to.
    const copy = `cp -f ${quoteForShell(binaryPath)} ${quoteForShell(target)}`;
    const line = isFolderThere ? copy : `mkdir -p ${quoteForShell(folder)} && ${copy}`;
    // The user's own mask, which the command gets, may keep others from running the program.
    await process.exec('/bin/sh', ['-c', `umask 022 && ${line}`], { isAdmin: true });
  }
}

/** `cp` empties the former program before it writes: on a full disk neither of the two would be left. */
async function checkSpace(binaryPath: string, folder: string): Promise<void> {
  const { size } = await stat(binaryPath);
  const { stdout } = await askProgram(token => process.exec('df', ['-Pk', folder], { token }));
  const [, kilobytes] = /(\d+)\s+\d+%/.exec(stdout) ?? [];
  if (kilobytes === undefined || Number(kilobytes) * 1024 >= size) return;
  throw new Error(
    `There is not enough space left in ${folder}: ${Math.ceil(size / 1_000_000)} MB are needed`,
  );
}
