/*
 * Renders the tab against a faked page whose answers a test can replace, with layers built by
 * FilesystemTree and packed by packLayers. The first test goes from the fetch button through a
 * layer's row to its tree, and checks that a folder of 20,000 files puts few lines into the page.
 * The second replaces the provider records to make the tab ask again: after an error comes a good
 * answer, then one that never arrives, during which the tab is unmounted.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { ImageFile, ImageFilesystemLayers } from '@velkor-desktop/core-api/image-files';
import { FilesystemTree } from '@velkor-desktop/core-api/images/FilesystemTree';
import { packLayers } from '@velkor-desktop/core-api/images/packLayers';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../../testing/fakePage.ts';
import ImageFilesTab from './ImageFilesTab.svelte';
import { imageFilesProviders } from './imageFilesProviders.ts';

const FILES = 20_000;

function add(tree: FilesystemTree, path: string, type: ImageFile['type'], linkPath?: string): void {
  const time = new Date(0);
  const times = { ctime: time, atime: time, mtime: time };
  const file = { path, type, linkPath, mode: 0o644, uid: 0, gid: 5, size: 1, ...times };
  // Just the files count with a byte, so lib sums up to the 20 kB expected below, while empty and
  // link show 0 B.
  tree.addPath(path, file, type === 'file' ? 1 : 0, type === 'directory');
}

function createLayers(): ImageFilesystemLayers {
  const stackTree = new FilesystemTree('');
  // Nothing is added for /lib itself, which is why its line in the tree has a size but neither
  // permissions nor an owner.
  for (let index = 0; index < FILES; index++) add(stackTree, `/lib/file${index}`, 'file');
  add(stackTree, '/empty', 'directory');
  add(stackTree, '/link', 'symlink', '/lib');
  const layerTree = new FilesystemTree('');
  // The whiteout is in the layer's own tree and not in the stack, so "gone" can appear after the
  // switch to "Show layer only" and not before.
  layerTree.addWhiteout('/gone');
  // These counts are set by hand and don't follow from the trees. With nothing added, that part is
  // left out of the text.
  const counts = { addedCount: 0, addedSize: 0, modifiedCount: 2, modifiedSize: -5, removedCount: 1 };
  const createdBy = 'RUN a  && b\t\tc';
  return {
    layers: [{ id: 'top', createdBy, layerTree, stackTree, sizeInArchive: 1, ...counts, removedSize: -10 }],
  };
}

beforeEach(() => {
  imageFilesProviders.set([{ id: 'x', label: 'Files' }]);
  page.answer({
    getConfigurationValue: async () => undefined,
    getCancellableTokenSource: async () => 7,
    cancelToken: async () => {},
    imageGetFilesystemLayers: async () => packLayers(createLayers()),
  });
});

test('asks first; shows the files of a layer, of a long folder only those in sight', async () => {
  const screen = await render(ImageFilesTab, { engineId: 'docker.a', imageId: '123' });
  screen.container.style.height = '600px';
  await screen.getByRole('button', { name: 'Fetch Layers' }).click();
  const layer = screen.getByRole('row', { name: 'top' });
  await expect.element(layer.getByText('files: 2 modified (-5 B) • 1 removed (-10 B)')).toBeVisible();
  await layer.getByRole('button', { name: 'show more' }).click();
  await expect.element(layer.getByRole('button', { name: 'show less' })).toBeVisible();

  await layer.getByRole('button').first().click();
  const tree = screen.getByRole('region', { name: 'tree' });
  await expect.element(tree.getByText('link → /lib')).toBeVisible();
  const lines = [...tree.element().querySelectorAll('.grid')].map(line =>
    line.textContent.split(/\s+/).join(' ').trim(),
  );
  expect(lines).toEqual(['20 kB > lib', 'drw-r--r-- 0:5 0 B > empty', '-rw-r--r-- 0:5 0 B link → /lib']);
  await tree.getByRole('button', { name: 'lib' }).click();
  await expect.element(tree.getByText('file0')).toBeVisible();
  expect(tree.element().querySelectorAll('.grid').length).toBeLessThan(200);
  tree.element().scrollTop = tree.element().scrollHeight;
  await expect.element(tree.getByText(`file${FILES - 1}`)).toBeVisible();

  await screen.getByText('Show layer only').click();
  await expect.element(tree.getByText('gone')).toBeVisible();
});

test('a good answer takes the place of an old error; who leaves ends what runs', async () => {
  page.answer({
    // With false as the setting, the tab fetches by itself, without the click that the first test
    // needs.
    getConfigurationValue: async () => false,
    imageGetFilesystemLayers: () => Promise.reject(new Error('disk full')),
  });
  const screen = await render(ImageFilesTab, { engineId: 'docker.a', imageId: '123' });
  await expect.element(screen.getByText('disk full')).toBeVisible();
  page.answer({ imageGetFilesystemLayers: async () => packLayers(createLayers()) });
  imageFilesProviders.set([{ id: 'x', label: 'Better files' }]);
  await expect.element(screen.getByRole('row', { name: 'top' })).toBeVisible();

  // A promise that never settles keeps the fetch running until the tab is unmounted.
  page.answer({ imageGetFilesystemLayers: () => new Promise(() => {}) });
  imageFilesProviders.set([{ id: 'x', label: 'Slow files' }]);
  await expect.element(screen.getByText(/Layers are being loaded/)).toBeVisible();
  // Forgets the calls made so far, so that the single [7] expected below, the token from
  // beforeEach, stems from leaving the tab.
  vi.mocked(window.cancelToken).mockClear();
  await screen.unmount();
  await expect.poll(() => vi.mocked(window.cancelToken).mock.calls).toEqual([[7]]);
});
