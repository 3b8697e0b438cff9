import { createHash } from 'node:crypto';
import { chmod, mkdir, rm, writeFile } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { removeAbandonedFiles, temporaryPath } from '@velkor-desktop/system/abandonedFiles';
import { limitSilence } from '@velkor-desktop/system/limitSilence';
import { placeProgram } from './placeProgram.ts';

/** Where a program can be had. */
export interface ProgramSource {
  open(signal: AbortSignal): Promise<Response>;
  /** What the project says the program's SHA-256 is, or nothing when it doesn't say. */
  readChecksum(): Promise<string | undefined>;
}

/**
 * Downloads a program that can be run from then on. When that fails, when the content isn't what the project published, or
 * when `use` fails with the new program, the file that was there before stays.
 */
export async function downloadReleaseAsset(
  source: ProgramSource,
  destination: string,
  use?: (program: string) => Promise<unknown>,
): Promise<void> {
  const name = basename(destination);
  const published = await source.readChecksum();
  const expected = published === undefined ? undefined : parseChecksum(published);
  if (published !== undefined && !expected)
    throw new Error(`The published checksum of ${name} is unreadable`);
  if (!expected) console.warn(`No checksum is published for ${name}: it is installed unchecked`);

  await mkdir(dirname(destination), { recursive: true });
  await removeAbandonedFiles(destination);
  const unfinished = temporaryPath(destination);
  try {
    const checksum = await save(source, unfinished).catch((error: unknown) => {
      console.error(`Error downloading file: ${destination} ${messageOf(error)}`);
      throw error;
    });
    if (expected && checksum !== expected) {
      throw new Error(`The download of ${name} is damaged: its checksum is not the published one`);
    }
    await chmod(unfinished, 0o755);
    await use?.(unfinished);
    await placeProgram(unfinished, destination);
  } finally {
    await rm(unfinished, { force: true });
  }
}

/** The file's name may follow. */
function parseChecksum(text: string): string | undefined {
  return /^[0-9a-f]{64}(?!\w)/i.exec(text.trim())?.[0].toLowerCase();
}

/** Answers the content's SHA-256. */
function save(source: ProgramSource, path: string): Promise<string> {
  return limitSilence(async (signal, onReceived) => {
    const { body } = await source.open(signal);
    const hash = createHash('sha256');
    async function* listen(chunks: AsyncIterable<Uint8Array> | Iterable<Uint8Array>) {
      for await (const chunk of chunks) {
        onReceived();
        hash.update(chunk);
        yield chunk;
      }
    }
    await writeFile(path, listen(body ?? []));
    return hash.digest('hex');
  });
}
