/*
 * Transfers images from a Docker engine to a test registry without `docker push`. The image is
 * saved to a tar archive and unpacked, then its config and layers are pushed as blobs, followed by
 * a manifest that ties them together.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import type { TokenRegistry } from '@velkor-desktop/testing/TokenRegistry';
import { extract } from 'tar';
import { z } from 'zod';
import { MediaType } from '../imageRegistry/Manifest.ts';

/**
 * The tuple admits exactly one image, so an archive with none or several fails at parsing. Config
 * and layers are paths within the archive.
 */
const SavedImages = z.tuple([z.object({ Config: z.string(), Layers: z.array(z.string()) })]);

/**
 * The first two bytes of any gzip stream, 0x1f and 0x8b, read as one big-endian number.
 */
const GZIP_MAGIC = 0x1f8b;

/** Has the engine build the folder's `Dockerfile`, and publishes the image. Answers its name. */
export async function publishImage(
  engine: DockerEngine,
  registry: TokenRegistry,
  folder: string,
  repository: string,
  tag?: string,
): Promise<string> {
  // With `--quiet`, the build prints just the image's id.
  const id = await engine.docker('build', '--quiet', folder);
  return moveImage(engine, registry, id, repository, tag);
}

/** Moves an image from the engine, which doesn't reach the registry, into that. Answers the image's name there. */
export async function moveImage(
  engine: DockerEngine,
  registry: TokenRegistry,
  id: string,
  repository: string,
  tag = 'latest',
): Promise<string> {
  const temporary = await mkdtemp(join(tmpdir(), 'velkor-image-'));
  try {
    const archive = join(temporary, 'image.tar');
    await engine.docker('save', '--output', archive, id);
    // The archive now holds all that is needed, so the engine's copy can go.
    await engine.docker('rmi', id);
    await extract({ file: archive, cwd: temporary });
    const read = (file: string): Promise<Buffer> => readFile(join(temporary, file));
    const [saved] = SavedImages.parse(JSON.parse((await read('manifest.json')).toString()));
    const config = {
      mediaType: MediaType.dockerConfig,
      ...(await registry.push(repository, await read(saved.Config))),
    };
    // Keeps the order of the saved manifest, since layers are applied from the base upwards.
    const layers = [];
    for (const layer of saved.Layers) {
      const content = await read(layer);
      // With containerd's store, the engine has packed it already.
      const isPacked = content.readUInt16BE() === GZIP_MAGIC;
      const blob = await registry.push(repository, isPacked ? content : gzipSync(content));
      layers.push({ mediaType: MediaType.dockerLayerGzip, ...blob });
    }
    // Comes after the blobs, because a registry may refuse a manifest that refers to content it
    // doesn't have.
    await registry.pushManifest(repository, tag, { mediaType: MediaType.dockerManifest, config, layers });
  } finally {
    await rm(temporary, { recursive: true, force: true });
  }
  return `${registry.location}/${repository}:${tag}`;
}
