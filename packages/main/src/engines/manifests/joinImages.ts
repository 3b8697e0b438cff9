import { splitImageName } from '@velkor-desktop/core-api/images/splitImageName';
import { hashString } from '../../crypto/hashString.ts';
import { packFolder } from '../archives/packFolder.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import { completeProgress } from '../images/completeProgress.ts';

const LIST = 'application/vnd.oci.image.index.v1+json';

/**
 * Gives images for several platforms one name, and answers the id of the list that joins them. The engine has all that the list
 * names, and so needs to load nothing else. The images stay: one that was built before can have a name of its own.
 */
export async function joinImages(
  engine: EngineClient,
  name: string,
  images: readonly string[],
): Promise<string> {
  const manifests = await Promise.all(images.map(image => listManifests(engine, image)));
  const list = JSON.stringify({ schemaVersion: 2, mediaType: LIST, manifests: manifests.flat() });
  const hash = hashString(list, 'sha256');
  const id = `sha256:${hash}`;
  const entry = { mediaType: LIST, digest: id, size: Buffer.byteLength(list) };
  const archive = packFolder(
    '.',
    [],
    [
      { name: 'oci-layout', content: '{"imageLayoutVersion":"1.0.0"}' },
      { name: 'index.json', content: JSON.stringify({ schemaVersion: 2, manifests: [entry] }) },
      { name: `blobs/sha256/${hash}`, content: list },
    ],
  );
  await completeProgress(await engine.loadImage(archive));
  const { repository, tag } = splitImageName(name);
  await engine.getImage(id).tag({ repo: repository, tag });
  return id;
}

/** One for each platform for which the engine has the image. */
async function listManifests(engine: EngineClient, image: string): Promise<object[]> {
  const { Manifests = [] } = await engine.inspectImagePlatforms(image);
  return Manifests.flatMap(({ Available, Descriptor: { mediaType, digest, size }, ImageData }) =>
    Available && ImageData ? [{ mediaType, digest, size, platform: ImageData.Platform }] : [],
  );
}
