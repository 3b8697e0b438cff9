/*
 * Drives the whole form against a faked page: a name is typed, pulled, and then matched to an
 * image of the engine. The fake calls record which names were pulled and which tokens were
 * cancelled, and each test replaces just the answers it is about. The cases cover how a short name
 * becomes the pulled one, which tag the result carries, and which failures produce a message.
 */
import '../../testing/fakePage.ts';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { beforeEach, expect, test } from 'vitest';
import { page } from '../../testing/fakePage.ts';
import { containerConnectionInfo } from '../../testing/providerRecords.ts';
import { imagesInfos } from '../imagesInfos.ts';
import { PullImageForm } from './PullImageForm.svelte.ts';

/**
 * Neither tag resembles the names typed in the table below, so there the reported tag has to come
 * from the engine's own answer, `b:1`, and not from the first entry, `a:1`.
 */
const image: EngineImageInfo = {
  ...{ engineId: 'velkor.default', engineName: 'Velkor', engineType: 'velkor' },
  ...{ Id: 'sha256:1', Digest: '', RepoTags: ['a:1', 'b:1'], Created: 1, Size: 1, isManifest: false },
};
let pulled: string[];
let cancelled: number[];

// The recording arrays and the image store live outside the tests, so they are emptied to keep one
// case from satisfying the next.
beforeEach(() => {
  pulled = [];
  cancelled = [];
  imagesInfos.set([]);
  page.answer({
    listImageTagsInRegistry: async () => ['latest'],
    getCancellableTokenSource: async () => 7,
    cancelToken: async token => void cancelled.push(token),
    pullImage: async (_connection, name) => void pulled.push(name),
    resolveImage: async () => ({ Id: image.Id, engineId: image.engineId, repoTag: 'b:1' }),
    listImages: async () => [image],
  });
});

/**
 * Hands the connection to the form and to the entry, since the entry resolves short names with the
 * one given to its own change call.
 */
function open(name: string, type: 'docker' | 'velkor' = 'velkor') {
  const form = new PullImageForm();
  form.connection = containerConnectionInfo({ name: 'default', displayName: 'mine', type });
  form.entry.change(name, form.connection);
  return form;
}

// With only `registry.example.com/app` on offer, an unticked `app` gets the default prefix and
// becomes `docker.io/app`. One candidate of the default registry is enough to leave the name as
// typed. A name with a slash, or a docker connection, never leads to the question at all.
test.each([
  { name: 'app', candidates: ['docker.io/library/app'], expected: 'app' },
  { name: 'app', candidates: ['registry.example.com/app', 'docker.io/library/app'], expected: 'app' },
  { name: 'app', candidates: ['registry.example.com/app'], expected: 'docker.io/app' },
  {
    name: 'app',
    candidates: ['registry.example.com/app'],
    isTicked: true,
    expected: 'registry.example.com/app',
  },
  { name: 'team/app', candidates: ['registry.example.com/app'], expected: 'team/app' },
  { name: 'app', type: 'docker' as const, candidates: ['registry.example.com/app'], expected: 'app' },
])(
  '$name, for the engine $candidates, is pulled as $expected',
  async ({ candidates, isTicked, ...image }) => {
    page.answer({ resolveShortnameImage: async () => candidates });
    // Here `image` is the rest of the table row, not the engine's record of the same name above.
    const form = open(image.name, image.type);
    if (isTicked) {
      await expect.poll(() => form.entry.qualifiedName).toBe('registry.example.com/app');
      form.entry.useQualifiedName = true;
    }
    // Also when Enter follows the last letter at once.
    await form.start();
    expect(pulled).toEqual([image.expected]);
    expect(form.pulled).toEqual({ id: 'sha256:1', engineId: 'velkor.default', tag: 'b:1' });
    expect(form.isInProgress).toBe(false);
  },
);

test('an image that has the same tag elsewhere is called by the name that was pulled', async () => {
  page.answer({
    listImages: async () => [{ ...image, RepoTags: ['acme/app:1', 'app:1'] }],
    resolveImage: async () => ({ Id: image.Id, engineId: image.engineId, repoTag: 'acme/app:1' }),
  });
  // The engine answers with `acme/app:1`, but the pulled name is among the image's tags and takes
  // precedence.
  const form = open('app:1', 'docker');
  await form.start();
  expect(form.pulled?.tag).toBe('app:1');
});

test('only what the user has cancelled fails without a word', async () => {
  const { promise, reject } = Promise.withResolvers<void>();
  page.answer({ pullImage: () => promise });
  const form = open('team/app');
  const ended = form.start();
  await expect.poll(() => form.pull.isCancellable).toBe(true);
  await form.pull.cancel();
  expect(cancelled).toEqual([7]);
  // A plain error, not an AbortError: it stays silent because of the cancel that was noted before.
  reject(new Error('The operation was aborted'));
  await ended;
  expect(form.pull.error).toBe('');

  // As from the task manager.
  page.answer({
    pullImage: () => Promise.reject(new DOMException('The operation was aborted', 'AbortError')),
  });
  await form.start();
  expect(form.pull.error).toBe('');

  // The word "aborted" in a message is no sign of a cancel, so this one is reported.
  page.answer({ pullImage: () => Promise.reject(new Error('connection aborted')) });
  await form.start();
  expect(form.pull.error).toBe('Error while pulling image from mine: connection aborted');
  expect(form.pulled).toBeUndefined();
  expect(form.isInProgress).toBe(false);
});
