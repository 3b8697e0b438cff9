/*
 * Fetches an image's layers from its registry and unpacks them in the manifest's order into one
 * folder. For each layer the content goes to a temporary file while its size and digest are
 * checked; only a complete, matching file is decompressed where needed and unpacked. Layers are
 * handled one at a time, because a later one may replace files of an earlier one. The caller's
 * signal ends the requests and the transfer, and progress is counted in compressed bytes over the
 * whole image.
 */
import { createWriteStream } from 'node:fs';
import { mkdir, mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { temporaryPath } from '@velkor-desktop/system/abandonedFiles';
import { limitSilence } from '@velkor-desktop/system/limitSilence';
import { removeFolder } from '@velkor-desktop/system/removeFolder';
import { raceWithAbort } from '../async/raceWithAbort.ts';
import { DigestCheck } from './DigestCheck.ts';
import { decompressZstdFile } from './decompressZstdFile.ts';
import { type Manifest, MediaType } from './Manifest.ts';
import type { ImageAccess, RegistryClient } from './RegistryClient.ts';
import type { RemoteImages } from './RemoteImages.ts';
import { type UnpackOptions, unpackLayer } from './unpackLayer.ts';

export interface DownloadProgress {
  message: string;
  /** The percentage of the whole image. */
  progress: number;
}

interface DownloadOptions extends UnpackOptions {
  signal?: AbortSignal;
}

interface Layer {
  digest: string;
  /** In bytes, compressed. */
  size: number;
  /**
   * Decides whether the file is decompressed before unpacking, and which suffix the progress
   * message shows.
   */
  isZstd: boolean;
}

const GZIP_TYPES: readonly (string | undefined)[] = [MediaType.ociLayerGzip, MediaType.dockerLayerGzip];

/** Turns images of registries into folders of files, without an engine. */
export class ImageDownloads {
  constructor(
    private readonly client: RegistryClient,
    private readonly images: RemoteImages,
  ) {}

  /** Unpacks the image's layers, one over the other. A failure leaves in the folder what was unpacked before it. */
  async downloadAndExtractImage(
    image: string,
    folder: string,
    onProgress: (progress: DownloadProgress) => void,
    options: DownloadOptions = {},
  ): Promise<void> {
    const { signal } = options;
    // The race ends the wait on an abort, as these two calls aren't given the signal themselves.
    const access = await raceWithAbort(this.client.open(image), signal);
    const layers = chooseLayers(image, await raceWithAbort(this.images.getManifest(access), signal));
    const total = layers.reduce((sum, { size }) => sum + size, 0);
    await mkdir(folder, { recursive: true });
    let done = 0;
    for (const layer of layers) {
      await this.#fetchAndExtractLayer(access, layer, folder, options, received => {
        // With layers of 300 and 100 bytes, 50 bytes into the second one gives 350 of 400,
        // reported as 88%.
        const bytes = done + received;
        const progress = Math.round((bytes * 100) / total);
        const file = `${layer.digest}${layer.isZstd ? '.zst' : '.tar'}`;
        onProgress({ progress, message: `Downloading ${file} - ${progress}% - (${bytes}/${total})` });
      });
      // The declared size equals what was received, since any other count makes the fetch fail.
      done += layer.size;
    }
  }

  async #fetchAndExtractLayer(
    access: ImageAccess,
    layer: Layer,
    folder: string,
    options: DownloadOptions,
    onReceived: (bytes: number) => void,
  ): Promise<void> {
    const temporary = await mkdtemp(temporaryPath(join(tmpdir(), 'velkor-desktop-layer')));
    try {
      const download = join(temporary, 'layer');
      // Each chunk is a sign that the transfer is alive. Only the fetch is under this limit;
      // decompressing and unpacking may take longer without a sign.
      await limitSilence((signal, onSign) => {
        const onBytes = (bytes: number): void => {
          onSign();
          onReceived(bytes);
        };
        return this.#fetchLayer(access, layer, download, onBytes, signal);
      }, options.signal);
      // A Zstandard layer is first turned into a plain tar file beside it, while a gzip layer is
      // handed to `unpackLayer` as it came.
      if (layer.isZstd) await decompressZstdFile(download, `${download}.tar`);
      await unpackLayer(layer.isZstd ? `${download}.tar` : download, folder, options);
    } finally {
      await removeFolder(temporary);
    }
  }

  async #fetchLayer(
    access: ImageAccess,
    { digest, size }: Layer,
    target: string,
    onReceived: (bytes: number) => void,
    signal: AbortSignal,
  ): Promise<void> {
    const { ok, statusText, body, headers } = await this.client.fetch(access, `blobs/${digest}`, { signal });
    if (!ok || !body) {
      // An unread body would keep its connection occupied, so it is cancelled before the error is
      // thrown.
      await body?.cancel();
      const { registryURL, name } = access.parts;
      throw new Error(`Failed to fetch blob ${registryURL}/${name}/blobs/${digest}: ${statusText}`);
    }
    const announced = headers.get('content-length');
    // With a content encoding, the header counts encoded bytes while `fetch` delivers decoded
    // ones, so the two can't be compared. A missing header is accepted too; the count below then
    // has to find a wrong size.
    if (announced !== null && !headers.has('content-encoding') && Number(announced) !== size) {
      await body.cancel();
      throw new Error(
        `Blob ${digest} size mismatch: expected ${size} bytes, registry announced ${announced}`,
      );
    }

    const check = new DigestCheck(digest);
    let received = 0;
    // `pipeline` waits until the file is written, and on a failure in any stage it destroys the
    // others.
    await pipeline(
      body,
      async function* (chunks: AsyncIterable<Uint8Array>) {
        for await (const chunk of chunks) {
          received += chunk.length;
          // Checked before the chunk is passed on, so the file never grows beyond the declared
          // size.
          if (received > size) throw new Error(`Blob ${digest} exceeds its declared size of ${size} bytes`);
          check.update(chunk);
          onReceived(received);
          yield chunk;
        }
      },
      createWriteStream(target),
    );
    // The loop notices only an excess; a content that ends early shows here.
    if (received !== size) {
      throw new Error(`Blob ${digest} size mismatch: expected ${size} bytes, received ${received}`);
    }
    // The digest is of the content as transferred, so it must match before anything is
    // decompressed or unpacked.
    check.finish();
  }
}

/** Of an image that has layers of both kinds those of the newer one. */
function chooseLayers(image: string, { layers = [] }: Manifest): Layer[] {
  // One Zstandard layer is enough to leave out the gzip ones. Filtering keeps the manifest's
  // order, on which unpacking depends.
  const zstd = layers.filter(({ mediaType }) => mediaType === MediaType.ociLayerZstd);
  const chosen = zstd.length > 0 ? zstd : layers.filter(({ mediaType }) => GZIP_TYPES.includes(mediaType));
  if (chosen.length === 0) throw new Error(`No gzip or zstd layers found for the image ${image}`);
  return chosen.map(({ digest, size }) => {
    // The total and the limit on received bytes rely on this number. Zero is allowed.
    if (typeof size !== 'number' || !Number.isSafeInteger(size) || size < 0) {
      throw new Error(`Invalid size declared for layer ${digest} of the image ${image}`);
    }
    return { digest, size, isZstd: zstd.length > 0 };
  });
}
