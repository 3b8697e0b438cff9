import type { EngineType } from '@velkor-desktop/core-api/engine-info';
import type { VelkorImage } from '../client/LibvelkorApiExtension.ts';

/** A manifest list names images and holds nothing itself. */
const MAXIMUM_SIZE = 51_200;

/** Guesses whether an image of the list is a manifest list, for engines that don't say so. */
export function isManifestHeuristic(image: VelkorImage, engineType: EngineType): boolean {
  const tags = image.RepoTags ?? [];
  const digests = image.RepoDigests ?? [];
  if (engineType !== 'velkor' || tags.length === 0 || digests.length === 0) return false;
  if (Object.keys(image.Labels ?? {}).length > 0) return false;
  if (image.VirtualSize === undefined || image.VirtualSize >= MAXIMUM_SIZE) return false;
  return !image.History?.length || hasSharedDigest(digests, tags);
}

/** Whether more than one tag belongs to the same digest. */
function hasSharedDigest(repoDigests: string[], tags: string[]): boolean {
  const counts = new Map<string, number>();
  for (const repoDigest of repoDigests) {
    const [repository, digest] = repoDigest.split('@');
    if (!repository || !digest) continue;
    const count = tags.filter(tag => tag.includes(repository)).length;
    counts.set(digest, (counts.get(digest) ?? 0) + count);
  }
  return [...counts.values()].some(count => count > 1);
}
