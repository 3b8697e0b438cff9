interface NamedImage {
  RepoTags?: string[] | null;
  RepoDigests?: string[] | null;
}

/** With containerd's store, Docker names what was pulled by its digest among the tags, too, where nobody expects it. */
export function moveDigests<T extends NamedImage>(image: T): T {
  const digests = image.RepoTags?.filter(isDigest);
  if (!digests?.length) return image;
  return {
    ...image,
    RepoTags: image.RepoTags?.filter(name => !isDigest(name)),
    RepoDigests: [...new Set([...(image.RepoDigests ?? []), ...digests])],
  };
}

function isDigest(name: string): boolean {
  return name.includes('@');
}
