/*
 * Tests the list of images: selecting rows, deleting, updating, saving and searching. Images come
 * from a store and from the faked bridge, which show() fills alike; the tests then click rows and
 * look at the calls that reach the bridge, the dialogs and the status on each row. Promises that a
 * test settles itself hold an action open, so that the state in between can be seen.
 */
import '../testing/fakePage.ts';
import type { ImageUpdateResult } from '@velkor-desktop/core-api/image-update';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { containersInfos } from '../containers/containersInfos.ts';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import { sampleImage } from '../testing/sampleImage.ts';
import ImageListScreen from './ImageListScreen.svelte';
import { imageSearchPattern, imagesInfos } from './imagesInfos.ts';
import { saveImagesInfo } from './saveImagesInfo.ts';

/** What the engines have. */
let images = [sampleImage()];

/**
 * Fills the store and the bridge's answer with the same images, so that a list fetched again after
 * an action does not differ from the one shown. Rows are found by their text, such as "123 2" for
 * the short id and the tag.
 */
async function show(...listed: typeof images) {
  images = listed;
  imagesInfos.set(listed);
  const screen = await render(ImageListScreen);
  const row = (text: string) => screen.getByRole('row').filter({ hasText: text });
  const select = (text: string) => row(text).getByTitle('Toggle image').click();
  return { screen, row, select };
}

// The stores belong to modules and outlive a test, so they are set anew before each one.
beforeEach(() => {
  imageSearchPattern.set('');
  containersInfos.set([]);
  const connections = ['a', 'b'].map(name => containerConnectionInfo({ name, displayName: name }));
  providerInfos.set([providerInfo({ containerConnections: connections })]);
  page.answer({
    getContributedMenus: async () => [],
    getConfigurationValue: async () => true,
    // Answers each dialog with its first button, which lets the confirmations go ahead.
    showMessageBox: async ({ buttons }) => ({ response: String(buttons?.[0]) }),
    listImages: async () => images,
  });
});

test('deletes the selected names alone, one after another, and shows on each what happens to it', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // Each call is parked here with its promise, and ends only when the test rejects it.
  const deletions: { reference: string; settle: PromiseWithResolvers<never> }[] = [];
  page.answer({
    deleteImage: (_engineId, reference) => {
      const settle = Promise.withResolvers<never>();
      deletions.push({ reference, settle });
      return settle.promise;
    },
  });
  const { screen, row, select } = await show(
    sampleImage({ RepoTags: ['web:1', 'web:2', 'web:3'] }),
    sampleImage({ engineId: 'docker.b' }),
  );
  await select('123 2');
  await select('123 3');
  await screen.getByRole('button', { name: 'Delete images' }).click();
  // Two names are selected, but the second is not asked for while the first deletion is pending.
  await expect.poll(() => deletions.map(({ reference }) => reference)).toEqual(['web:2']);
  expect(vi.mocked(window.showMessageBox).mock.calls[0]?.[0].message).toContain('delete 2 images');
  await expect.element(row('123 3').getByTitle('DELETING')).toBeVisible();
  // The count covers the row that still waits for its turn, and shows that "web:1" and the same
  // image on the other engine are left alone.
  expect(screen.getByTitle('DELETING').elements()).toHaveLength(2);

  // Only the first deletion exists yet. Its failure must not keep the second from being tried.
  for (const { settle } of deletions) settle.reject(new Error('the engine is gone'));
  await expect.poll(() => deletions.map(({ reference }) => reference)).toEqual(['web:2', 'web:3']);
  deletions[1]?.settle.reject(new Error('the engine is gone'));
  await expect.poll(() => screen.getByTitle('DELETING').elements()).toHaveLength(0);
  // The first dialog was the confirmation, the second is the report. Two failures with the same
  // reason name it once.
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[1]?.[0].message)
    .toBe('Error while deleting 2 of 2 images: the engine is gone');
  log.mockRestore();
});

test('an image that was pulled by its digest is shown by its repository, and deleted by its id', async () => {
  page.answer({ deleteImage: async () => {} });
  const { screen, select } = await show(
    sampleImage({ RepoTags: null, RepoDigests: ['localhost:5000/web@sha256:7'] }),
  );
  await select('localhost:5000/web');
  await screen.getByRole('button', { name: 'Delete images' }).click();
  // The second argument is the reference. There is no tag to delete by, so it has to be the id.
  await expect.poll(() => vi.mocked(window.deleteImage).mock.calls[0]?.[1]).toBe('sha256:123');
});

test('an update counts images, not names, and leaves nothing selected', async () => {
  const log = vi.spyOn(console, 'log').mockReturnValue();
  // Stays open until the test resolves it, so that the rows can be seen while they are being
  // updated.
  const update = Promise.withResolvers<ImageUpdateResult[]>();
  page.answer({ updateImages: () => update.promise });
  const { screen, row, select } = await show(
    sampleImage({ RepoTags: ['web:1', 'web:2'] }),
    sampleImage({ Id: 'other', RepoTags: ['db:9'] }),
  );
  await select('123 1');
  await select('123 2');
  // Two rows are selected, but they are names of one image, hence "1 image".
  await screen.getByTitle('Update 1 image', { exact: true }).click();
  await expect.element(row('123 1').getByTitle('UPDATING')).toBeVisible();

  // Meanwhile others can be selected, but not changed.
  await select('other 9');
  // A selection alone would enable the button, so it is the running update that disables it.
  await expect.element(screen.getByRole('button', { name: 'Delete images' })).toBeDisabled();
  update.resolve([{ imageRef: 'web:1', updated: false, status: 'normal', message: 'Image is up to date' }]);
  // The result says that nothing was updated, and the row still has to get its usual status back.
  await expect.element(row('123 1').getByTitle('UNUSED')).toBeVisible();
  // The one that remains is "other", selected during the update; the two names that were updated
  // are no longer selected.
  await expect.element(screen.getByText('On 1 selected items.')).toBeVisible();
  expect(log).toHaveBeenCalledWith('web:1: Image is up to date');
  log.mockRestore();
});

test('says why images could not be updated, and then does something else with them', async () => {
  const deleteImage = vi.fn(async () => {});
  page.answer({ deleteImage, updateImages: () => Promise.reject(new Error('the engine is gone')) });
  const { screen, select } = await show(sampleImage());
  await select('web');
  await screen.getByTitle('Update 1 image', { exact: true }).click();
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[1]?.[0])
    .toMatchObject({
      title: 'Update 1 image Failed',
      message: 'Failed to update images: the engine is gone',
    });
  // A click toggles, so this selects the row only if the failed update has cleared the selection.
  // Otherwise the deletion below would have nothing to delete.
  await select('web');
  await screen.getByRole('button', { name: 'Delete images' }).click();
  await expect.poll(() => deleteImage.mock.calls).toHaveLength(1);
});

test('saves the selected names', async () => {
  const { screen, select } = await show(sampleImage({ RepoTags: ['web:1', 'web:2'] }));
  await select('123 2');
  await screen.getByRole('button', { name: 'Save images' }).click();
  expect(get(saveImagesInfo)).toMatchObject([{ name: 'web', tag: '2' }]);
  expect(get(router).path).toBe('/images/save');
});

test('a search lists the names that it finds, and all of them for what it finds elsewhere', async () => {
  const { row } = await show(
    sampleImage({ RepoTags: ['web:1', 'copy:1'], Labels: { team: 'shop' } }),
    sampleImage({ Id: 'other', RepoTags: ['db:9'] }),
  );
  // Case does not matter. The pattern fits one name of the image, so its other name "copy:1" is
  // hidden.
  imageSearchPattern.set('WEB:');
  await expect.element(row('copy')).not.toBeInTheDocument();
  await expect.element(row('web')).toBeVisible();
  // Now only the value of a label fits, which belongs to the image as a whole, so both of its
  // names are listed.
  imageSearchPattern.set('shop');
  await expect.element(row('copy')).toBeVisible();
  await expect.element(row('web')).toBeVisible();
  await expect.element(row('db')).not.toBeInTheDocument();
});
