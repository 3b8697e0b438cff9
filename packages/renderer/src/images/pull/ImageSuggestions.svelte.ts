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
    const found = new Set<string>();
    const group = listLocal && 'Registry Images';
    const show = (names: readonly string[]): void => {
      if (!isLatest()) return;
      for (const name of names) found.add(name);
      this.compare = compareImageNames(text, registrySearch.registries);
      this.items = [...local, ...[...found].map(value => ({ value, group }))];
    };
    try {
      show(await registrySearch.searchRegistryImages(text, show));
    } catch (error: unknown) {
      console.error(`Failed to search registries for ${text}`, error);
      show([]);
    }
  };

  clear(): void {
    this.#searches++;
    this.items = [];
    this.localNames = [];
  }
}
