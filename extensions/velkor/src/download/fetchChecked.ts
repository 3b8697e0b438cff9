/*
 * Downloads a file in up to three attempts and lets the checksum decide, both for a copy that is
 * already there and for a new one. The sum must be given as bare lower-case hex, the form in which
 * the existing file's digest is computed.
 */
import { createHash } from 'node:crypto';
import { createReadStream, existsSync } from 'node:fs';
import { basename } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { downloadReleaseAsset } from '@velkor-desktop/tool-installer/downloadReleaseAsset';

const MAX_DOWNLOAD_ATTEMPT = 3;

/** Puts a file into its place, unless it is there already. Only one with the given SHA-256 gets there. */
export async function fetchChecked(
  path: string,
  sha256: string,
  open: () => Promise<Response>,
): Promise<void> {
  const name = basename(path);
  if (existsSync(path) && (await hash(path)) === sha256) {
    console.log(`⏭️  Skipping ${name} (already downloaded)`);
    return;
  }
  for (let attempt = 1; ; attempt++) {
    console.log(`⚡️ Downloading ${name}`);
    try {
      await downloadReleaseAsset({ open, readChecksum: async () => sha256 }, path);
      console.log(`✅ Valid checksum for ${name}`);
      return;
    } catch (error: unknown) {
      // The third failure passes its own error on; the earlier ones are only logged.
      if (attempt === MAX_DOWNLOAD_ATTEMPT) throw error;
      console.error(`❌ ${error} Downloading again...`);
    }
  }
}

async function hash(path: string): Promise<string> {
  const sum = createHash('sha256');
  await pipeline(createReadStream(path), sum);
  return sum.digest('hex');
}
