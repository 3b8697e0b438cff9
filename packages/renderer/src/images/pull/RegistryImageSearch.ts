import { withoutDefaultRegistry } from '@velkor-desktop/core-api/images/defaultRegistry';
import { splitImageName } from '@velkor-desktop/core-api/images/splitImageName';

/** Finds the images of registries, and their tags, that a typed text may be going to name. */
export class RegistryImageSearch {
  /** Of the image whose tag is being typed. */
  #tags: { repository: string; names: string[] } | undefined;

  /** Names without a registry are looked for in each of these. */
  constructor(readonly registries: readonly string[]) {}

  /** Tells early what each registry has found, since another may take its time. */
  async searchRegistryImages(
    text: string,
    onFound: (names: readonly string[]) => void = () => {},
  ): Promise<string[]> {
    const { repository, tag } = splitImageName(text);
    if (tag !== undefined) return this.#completeTag(text, repository);
    this.#tags = undefined;
    if (!text.trim()) return [];

    const slash = text.indexOf('/');
    const registry = text.slice(0, Math.max(0, slash));
    // The first part of a name is a registry only if it looks like a host.
    if (/[.:]|^localhost$/.test(registry)) return searchRegistry(registry, text.slice(slash + 1));
    const found = await Promise.all(
      this.registries.map(async registry => {
        try {
          const names = await searchRegistry(registry, text);
          onFound(names);
          return names;
        } catch (error: unknown) {
          console.error(`Failed to search registry ${registry}: ${error}`);
          return [];
        }
      }),
    );
    return [...new Set(found.flat())];
  }

  async #completeTag(text: string, repository: string): Promise<string[]> {
    if (this.#tags?.repository !== repository) {
      const tags = await window.listImageTagsInRegistry({ image: withoutDefaultRegistry(repository) });
      this.#tags = { repository, names: tags.map(tag => `${repository}:${tag}`) };
    }
    return this.#tags.names.filter(name => name.startsWith(text));
  }
}

async function searchRegistry(registry: string, query: string): Promise<string[]> {
  const results = await window.searchImageInRegistry({ registry, query });
  return results.map(({ name }) => `${registry}/${name}`);
}
