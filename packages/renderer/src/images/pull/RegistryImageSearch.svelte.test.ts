/*
 * Checks which questions a typed text sends to the registries and which names come back, first on
 * the search itself and then through the suggestions built on it. One registry fails in the first
 * test and one stays silent in the second, and neither may hold back the results of the others.
 */
import '../../testing/fakePage.ts';
import { expect, test, vi } from 'vitest';
import { page } from '../../testing/fakePage.ts';
import { ImageSuggestions } from './ImageSuggestions.svelte.ts';
import { RegistryImageSearch } from './RegistryImageSearch.ts';

test('a typed text proposes images and then tags, whatever one of the registries does', async () => {
  const asked: string[] = [];
  const log = vi.spyOn(console, 'error').mockReturnValue();
  page.answer({
    searchImageInRegistry: async ({ registry = '', query }) => {
      asked.push(`${registry} ${query}`);
      if (registry === 'registry.example.com') throw new Error('The registry does not answer');
      return [{ name: query }, { name: `${query}-extra` }];
    },
    listImageTagsInRegistry: async ({ image }) => {
      asked.push(image);
      return ['1.0', '1.1', '2.0'];
    },
  });
  // The repeated `docker.io` is asked twice, yet its names appear once in the result.
  const registries = ['registry.example.com', 'docker.io', 'docker.io'];
  const search = new RegistryImageSearch(registries);
  // The order of the rows matters, because one search object serves them all. `localhost:5000/a:1`
  // fetches the tags of that repository, so `localhost:5000/a:1.1` is answered from memory and
  // asks nothing. `team` doesn't look like a host and is searched for everywhere, whereas
  // `localhost:5000` is asked alone.
  for (const [text, questions, names] of [
    [' ', [], []],
    ['web', registries.map(name => `${name} web`), ['docker.io/web', 'docker.io/web-extra']],
    [
      'team/web',
      registries.map(name => `${name} team/web`),
      ['docker.io/team/web', 'docker.io/team/web-extra'],
    ],
    ['localhost:5000/a/b', ['localhost:5000 a/b'], ['localhost:5000/a/b', 'localhost:5000/a/b-extra']],
    ['localhost:5000/a:1', ['localhost:5000/a'], ['localhost:5000/a:1.0', 'localhost:5000/a:1.1']],
    ['localhost:5000/a:1.1', [], ['localhost:5000/a:1.1']],
    ['docker.io/web:2', ['web'], ['docker.io/web:2.0']],
  ] as const) {
    // Emptied in place, since the fake answers go on pushing to this same array.
    asked.length = 0;
    expect(await search.searchRegistryImages(text)).toEqual(names);
    expect(asked).toEqual(questions);
  }
  expect(log).toHaveBeenCalledWith(
    'Failed to search registry registry.example.com: Error: The registry does not answer',
  );
  log.mockRestore();
});

test('a registry that does not answer keeps nobody waiting for the images of others', async () => {
  page.answer({
    searchImageInRegistry: ({ registry, query }) =>
      registry === 'docker.io' ? Promise.resolve([{ name: query }]) : new Promise(() => {}),
  });
  const suggestions = new ImageSuggestions({ registries: async () => ['silent.example.com', 'docker.io'] });
  // Not awaited: the silent registry's promise never settles, so neither does this call. The name
  // arrives through the early report of `docker.io`.
  void suggestions.suggestImages('web');
  await expect.poll(() => suggestions.items).toMatchObject([{ value: 'docker.io/web' }]);
});
