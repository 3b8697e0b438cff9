/*
 * Drives the buttons of the image and manifest actions in rendered components, against a fake page
 * whose engine consists of the `repoTags` variable. The answers set before each test read and
 * replace that list, so a rename made by clicking shows up as tags that can be compared. A test
 * gives further answers where it needs a refusal, or wants to hold a push's callback and play the
 * engine's events itself. Modules are evaluated in the order of their imports, so the fake page
 * comes ahead of the components.
 */
import '../../testing/fakePage.ts';
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import type { EngineImageInfo, ImageInspectInfo } from '@velkor-desktop/core-api/image-info';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../../testing/fakePage.ts';
import { sampleImage } from '../../testing/sampleImage.ts';
import type { ImageInfoUI } from '../ImageInfoUI.ts';
import { ImageUtils } from '../ImageUtils.ts';
import { imagesInfos } from '../imagesInfos.ts';
import ImageActions from './ImageActions.svelte';
import ManifestActions from './ManifestActions.svelte';

/** The names that the engine's image has. */
let repoTags: string[];

/**
 * Goes through the real conversion, so the record has the name, or the lack of one, that the list
 * would show. An image with several tags gives several records, of which this takes the first; one
 * without tags still gives one.
 */
function toRecord(fields: Partial<EngineImageInfo> = {}): ImageInfoUI {
  const [image] = new ImageUtils().getImagesInfoUI(sampleImage({ RepoTags: repoTags, ...fields }));
  if (!image) throw new Error('An image has a record at least');
  return image;
}

/** Engines know a name by its full form, and list it in the short one. */
const normalize = (name: string): string => name.replace(/^docker\.io\/library\//, '');

// The answers replace `repoTags` as a test goes on, so it has to start afresh each time.
beforeEach(() => {
  repoTags = ['web:1'];
  page.answer({
    getContributedMenus: async () => [],
    getConfigurationValue: async () => undefined,
    // Picks the first button of whatever box is shown, so that a question on the way doesn't hold
    // up a test.
    showMessageBox: async ({ buttons }) => ({ response: String(buttons?.[0]) }),
    listImages: async () => [],
    hasAuthconfigForImage: async () => true,
    // A rename compares the names before and after tagging, so this reads the variable anew at
    // every call. `JSON.parse` returns `any`, which lets an object with nothing but tags pass as
    // the full type.
    getImageInspect: async (): Promise<ImageInspectInfo> =>
      JSON.parse(JSON.stringify({ RepoTags: repoTags })),
    // The set drops a name that the image already has: `docker.io/library/web` with tag `1`
    // becomes `web:1` and leaves the list as it was.
    tagImage: async (_engineId, _source, name, tag) => {
      if (name === 'Web') throw new Error('repository name must be lowercase');
      repoTags = [...new Set([...repoTags, normalize(`${name}:${tag}`)])];
    },
    deleteImage: async (_engineId, reference) => {
      repoTags = repoTags.filter(repoTag => repoTag !== normalize(reference));
      return {};
    },
  });
});

// The second row guards the image itself. Tagging `web:1` as `docker.io/library/web:1` adds no
// name, so `renameImage` must not delete the old one, or the list would end up empty. In the first
// row `site:1` is new, and `web:1` goes.
test.each([
  ['another name', 'site', ['site:1']],
  ['another spelling of its name', 'docker.io/library/web', ['web:1']],
])('an image that gets %s keeps one', async (_, name, expected) => {
  const screen = await render(ImageActions, { image: toRecord() });
  await screen.getByRole('button', { name: 'Edit Image' }).click();
  const save = screen.getByRole('button', { name: 'Save', exact: true });
  await expect.element(save).toBeDisabled();
  await screen.getByLabelText('imageName').fill('Web');
  await save.click();
  await expect.element(screen.getByText('repository name must be lowercase')).toBeVisible();
  // The name check looks at other images of the same engine, so this one needs an `Id` of its own.
  // It fails before anything is tagged, and the dialog stays open for the next attempt.
  imagesInfos.set([sampleImage({ Id: 'other', RepoTags: ['db:1'] })]);
  await screen.getByLabelText('imageName').fill('db');
  await save.click();
  await expect.element(screen.getByText(/^The name "db:1" already exists/)).toBeVisible();
  await screen.getByLabelText('imageName').fill(name);
  await save.click();
  // Saving is asynchronous, so the tags are compared after the dialog has gone.
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(repoTags).toEqual(expected);
});

test('a refused push says why and can be tried again, and one that leaves platforms out says so at last', async () => {
  // The engine lists another name first, while the record is of `web:1`: the push has to go by the
  // record's name.
  repoTags = ['elsewhere/web:1', 'web:1'];
  let callback: TextStreamCallback = () => {};
  page.answer({
    // This answer returns at once, as the end of a push is told by the `end` event and not by the
    // call's own promise.
    pushImage: async (_engineId, _name, tell) => {
      callback = tell;
    },
  });
  const screen = await render(ImageActions, { image: toRecord({ RepoTags: ['web:1'] }) });
  await screen.getByRole('button', { name: 'Push Image' }).click();
  const push = screen.getByRole('dialog').getByRole('button', { name: /Push image$/ });
  await push.click();
  await expect.element(push).toBeDisabled();
  expect(vi.mocked(window.pushImage).mock.calls[0]?.slice(0, 2)).toEqual(['docker.a', 'web:1']);
  callback('data', '{"status":"Preparing"}');
  // An error is merely remembered by `pushImage`; its promise fails when `end` follows.
  callback('error', 'denied: requested access to the resource is denied');
  callback('end', '');
  await expect.element(screen.getByText(/denied:.requested.access/)).toBeVisible();
  expect(screen.getByRole('button', { name: 'Done' }).elements()).toHaveLength(0);

  await push.click();
  const selectedManifest = { platform: { os: 'linux', architecture: 'arm', variant: 'v7' } };
  // The omission arrives before the digest but is written after it, at `end`, so that it is the
  // last thing to be read.
  callback('data', JSON.stringify({ aux: { manifestPushedInsteadOfIndex: true, selectedManifest } }));
  callback('data', '{"status":"1: digest: sha256:1"}');
  callback('end', '');
  await expect.element(screen.getByRole('button', { name: 'Done' })).toBeVisible();
  // The text of the rows is joined without line breaks, which is why the digest runs straight into
  // `Only` in the pattern. Its ending `[^:]*$` makes sure that no further line with a colon
  // follows.
  const read = () => document.querySelector('.xterm-rows')?.textContent?.trimEnd();
  await expect.poll(read).toMatch(/digest:.sha256:1Only.the.image.for.linux.arm.v7.was.pushed:[^:]*$/);
});

test.each([
  [{}, 'Update all tags of this image', true],
  [{ RepoTags: [] }, 'Cannot update an image without tags', false],
])('of an image with %o the update says "%s"', async (fields, text, isEnabled) => {
  const screen = await render(ImageActions, { image: toRecord(fields) });
  const update = screen.getByRole('button', { name: 'Update Image' });
  expect(update.element().hasAttribute('disabled')).toBe(!isEnabled);
  // The reason has to show on a disabled button too, so the checks before hovering are skipped.
  await update.hover({ force: true });
  await expect.element(screen.getByText(text)).toBeVisible();
});

test('a manifest goes by its whole name, and a failure is told', async () => {
  page.answer({ removeManifest: () => Promise.reject(new Error('it is gone')) });
  const screen = await render(ManifestActions, { manifest: toRecord({ isManifest: true }) });
  await screen.getByRole('button', { name: 'Delete Manifest' }).click();
  await expect.poll(() => vi.mocked(window.removeManifest).mock.calls).toEqual([['docker.a', 'web:1']]);
  // Looks at the last box, because a question may have been shown before the failure.
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.lastCall?.[0])
    .toMatchObject({ title: 'Delete Manifest Failed', message: 'Error while deleting manifest: it is gone' });
});
