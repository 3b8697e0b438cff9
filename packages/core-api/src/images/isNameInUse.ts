import { toFamiliarName } from './toFamiliarName.ts';

/** A container, with its image's id and the name by which it was made. */
export interface ImageUser {
  imageId: string;
  image: string;
}

/** A container that was made from the image's id or digest, or from a name that it has no longer, uses all of its names. */
export function isNameInUse(
  { Id, RepoTags }: { Id: string; RepoTags?: readonly string[] | null },
  repoTag: string | undefined,
  containers: readonly ImageUser[],
): boolean {
  return containers.some(({ imageId, image }) => {
    if (imageId !== Id) return false;
    // Docker can have it among the names.
    if (image.includes('@')) return true;
    const name = toFamiliarName(image);
    const usedTag = RepoTags?.find(other => toFamiliarName(other) === name);
    return usedTag === undefined || usedTag === repoTag;
  });
}
