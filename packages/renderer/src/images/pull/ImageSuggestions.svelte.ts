import type { ResultItem } from '../../inputs/arrangeResults.ts';
import { compareImageNames } from './compareImageNames.ts';
import { RegistryImageSearch } from './RegistryImageSearch.ts';

interface Sources {
  /** Where names without a registry are looked for. */
  registries: () => Promise<readonly string[]>;
  /** The names of the images that the engine has, where these are proposed too. */
  listLocal?: () => Promise<readonly string[]>;
}

/** Proposes the names of images for a text as it is typed. */
export class ImageSuggestions {
  items: ResultItem[] = $state.raw([]);
  compare: ((a: string, b: string) => number) | undefined = $state.raw();
  localNames: readonly string[] = $state.raw([]);

  #registrySearch: Promise<RegistryImageSearch> | undefined;
  #searches = 0;

  constructor(private readonly sources: Sources) {}

  readonly suggestImages = async (input: string): Promise<void> => {
    const text = input.trim();
    const search = ++this.#searches;
    const { listLocal } = this.sources;
    const isLatest = (): boolean => search === this.#searches;

    let local: ResultItem[] = [];
    if (listLocal) {
      const names = await listLocal();
      if (!isLatest()) return;
      this.localNames = names;
      local = names.filter(name => name.includes(text)).map(value => ({ value, group: 'Local Images' }));
      // A registry may take its time, or not answer at all.
      this.items = local;
    }

    this.#registrySearch ??= this.sources.registries().then(names => new RegistryImageSearch(names));
    const registrySearch = await this.#registrySearch;
    let found: string[] = [];
    try {
      found = await registrySearch.searchRegistryImages(text);
    } catch (error: unknown) {
      console.error(`Failed to search registries for ${text}`, error);
    }
    if (!isLatest()) return;
    this.compare = compareImageNames(text, registrySearch.registries);
    const group = listLocal && 'Registry Images';
    this.items = [...local, ...found.map(value => ({ value, group }))];
  };

  clear(): void {
    this.#searches++;
    this.items = [];
    this.localNames = [];
  }
}
