import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { extract } from 'tar';
import { z } from 'zod';
import { MediaType } from '../imageRegistry/Manifest.ts';
import type { DockerEngine } from './DockerEngine.ts';
import type { TokenRegistry } from './TokenRegistry.ts';

const SavedImages = z.tuple([z.object({ Config: z.string(), Layers: z.array(z.string()) })]);

/**
 * Has the engine build the folder's `Dockerfile`, and puts the image into the registry, which the engine itself doesn't reach.
 * Answers the image's name there.
 */
export async function publishImage(
  engine: DockerEngine,
  registry: TokenRegistry,
  folder: string,
  repository: string,
  tag = 'latest',
): Promise<string> {
  const name = `${registry.location}/${repository}:${tag}`;
  const temporary = await mkdtemp(join(tmpdir(), 'velkor-image-'));
  try {
    const archive = join(temporary, 'image.tar');
    await engine.docker('build', '--quiet', '--tag', name, folder);
    await engine.docker('save', '--output', archive, name);
    await engine.docker('rmi', name);
    await extract({ file: archive, cwd: temporary });
    const read = (file: string): Promise<Buffer> => readFile(join(temporary, file));
    const [saved] = SavedImages.parse(JSON.parse((await read('manifest.json')).toString()));
    const config = {
      mediaType: MediaType.dockerConfig,
      ...(await registry.push(repository, await read(saved.Config))),
    };
    const layers = [];
    for (const layer of saved.Layers) {
      const blob = await registry.push(repository, gzipSync(await read(layer)));
      layers.push({ mediaType: MediaType.dockerLayerGzip, ...blob });
    }
    await registry.pushManifest(repository, tag, { mediaType: MediaType.dockerManifest, config, layers });
  } finally {
    await rm(temporary, { recursive: true, force: true });
  }
  return name;
}
