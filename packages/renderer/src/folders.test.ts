import { expect, test } from 'vitest';

/** From what all can use up to the frame around everything. */
const order = [
  'text telemetry icons inputs context navigation dialogs stores configuration providers',
  'layouts markdown theme webviews actions labels editor terminal logs engines details',
  'extensions tasks statusbar toasts feedback prompts',
  'containers compose kubePlay pods containerList volumes secrets networks images manifests',
  'kubernetes troubleshooting preferences onboarding welcome dashboard',
  'app',
].flatMap(folders => folders.split(' '));

const sources = import.meta.glob<string>(['./*/**/*.{ts,svelte}', '!./testing/**', '!./**/*.test.ts'], {
  eager: true,
  query: '?raw',
  import: 'default',
});

/** The first segment after the page's root. */
const folderOf = (path: string, from = '/'): string =>
  new URL(path, new URL(from, 'file:///')).pathname.split('/', 2)[1] ?? '';

test('a folder imports only from those that stand before it', () => {
  expect(new Set(Object.keys(sources).map(path => folderOf(path)))).toEqual(new Set(order));
  const wrong = Object.entries(sources).flatMap(([path, source]) =>
    [...source.matchAll(/\b(?:from|import) ?\(?'(\.[^']+)'/g)]
      .map(([, imported = '']) => imported)
      .filter(imported => order.indexOf(folderOf(imported, path)) > order.indexOf(folderOf(path)))
      .map(imported => `${path} imports ${imported}`),
  );
  expect(wrong).toEqual([]);
});
