/*
 * Streams a zstd file through the decompressor into the target and counts the bytes on the way, so
 * that a breach of either limit ends the work midway.
 */
import { createReadStream, createWriteStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { createZstdDecompress } from 'node:zlib';

export interface DecompressionLimits {
  /** Decompressed bytes for each compressed one. */
  maxDecompressionRatio?: number;
  maxDecompressedSize?: number;
}

/** Fails as soon as the file turns out to be made to fill the disk. */
export async function decompressZstdFile(
  source: string,
  target: string,
  { maxDecompressionRatio = 1000, maxDecompressedSize = 2 ** 31 }: DecompressionLimits = {},
): Promise<void> {
  const { size } = await stat(source);
  let total = 0;
  await pipeline(
    createReadStream(source),
    createZstdDecompress(),
    async function* (chunks: AsyncIterable<Buffer>) {
      for await (const chunk of chunks) {
        total += chunk.length;
        // Checked before the chunk is passed on, so the one that crosses a limit isn't written. By
        // default a source of 1,000 bytes may grow to 1,000,000.
        if (total > size * maxDecompressionRatio) {
          throw new Error(
            `Decompression ratio of ${source} exceeds the limit of ${maxDecompressionRatio}: possible decompression bomb`,
          );
        }
        // Decides for larger sources: by default, from 2,147,484 compressed bytes on, the ratio
        // alone would allow more than these 2 ** 31.
        if (total > maxDecompressedSize) {
          throw new Error(
            `Decompressed size of ${source} exceeds the maximum allowed size of ${maxDecompressedSize} bytes`,
          );
        }
        yield chunk;
      }
    },
    createWriteStream(target),
  );
}
