/*
 * Downloads one file and accepts it only with the expected SHA-256, in up to three attempts. A
 * copy that is already in place is hashed first, and if its sum matches, nothing is requested.
 */
import { createHash } from 'node:crypto';
import { createReadStream, existsSync } from 'node:fs';
import { basename } from 'node:path';
import { pipeline } from 'node:stream/promises';
import {
  downloadReleaseAsset,
  type ProgramSource,
} from '@velkor-desktop/tool-installer/downloadReleaseAsset';
import { showProgress } from './showProgress.ts';

const MAX_DOWNLOAD_ATTEMPT = 3;

/** Puts a file into its place, unless it is there already. Only one with the given SHA-256 gets there. */
export async function downloadAndCheckSha(
  path: string,
  sha256: string,
  /** Says what is downloaded, and from where. */
  source: string,
  open: ProgramSource['open'],
): Promise<void> {
  const name = basename(path);
  if (existsSync(path) && (await checkFile(path, sha256))) {
    console.log(`⏭️  Skipping ${name} (already downloaded)`);
    return;
  }
  // No condition ends this loop: it is left by the return after a success or by the throw of the
  // third failure, which passes on that last error.
  for (let attempt = 1; ; attempt++) {
    try {
      const openShown = async (signal: AbortSignal) => showProgress(source, await open(signal));
      await downloadReleaseAsset({ open: openShown, readChecksum: async () => sha256 }, path);
      console.log(`📔 Downloaded to ${path}`);
      console.log(`✅ Valid checksum for ${name}`);
      return;
    } catch (error: unknown) {
      if (attempt === MAX_DOWNLOAD_ATTEMPT) {
        console.error('Max download attempt reached, exiting...');
        throw error;
      }
      console.error(`❌ ${error} Downloading again...`);
    }
  }
}

async function checkFile(path: string, sha256: string): Promise<boolean> {
  // The file is streamed through the hash, so a large installer isn't held in memory whole.
  const sum = createHash('sha256');
  await pipeline(createReadStream(path), sum);
  // The digest is lower-case hex, so the expected sum has to be as well.
  return sum.digest('hex') === sha256;
}
