/*
 * Runs the registry with real context and configuration registries and a recording sender. One
 * test follows the ids and the context value as providers come and go; the other has a provider
 * describe two layers and checks the trees and sums made of them.
 */
import type { ImageLayer } from '@velkor-desktop/api';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, test } from 'vitest';
import { ContextRegistry } from '../context/ContextRegistry.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { ImageFilesRegistry } from './ImageFilesRegistry.ts';

const extension = { id: 'acme.files', label: 'Acme' };
const image: EngineImageInfo = {
  ...{ Id: 'sha256:abc', Digest: '', Created: 0, Size: 0, isManifest: false },
  ...{ engineId: 'test.docker', engineName: 'Test', engineType: 'docker' },
};

async function createRegistry() {
  const apiSender = new RecordingApiSender();
  const contextRegistry = new ContextRegistry(apiSender);
  const configurationRegistry = await createTestConfigurationRegistry({ apiSender });
  const registry = new ImageFilesRegistry(apiSender, configurationRegistry, contextRegistry);
  // Sets the context value to `false`; the first test expects that before there is any provider.
  registry.init();
  return { registry, apiSender, hasProvider: () => contextRegistry.getValue('imageFiles.hasProvider') };
}

test('an id that is free again goes to the next provider, and stays with it', async () => {
  const { registry, apiSender, hasProvider } = await createRegistry();
  const nothing = { getFilesystemLayers: async () => undefined };
  const create = (label?: string) => registry.create(extension, nothing, { label });
  expect(hasProvider()).toBe(false);
  // They get `acme.files-0` and `acme.files-1`. Disposing of the first frees number 0, which the
  // next `create()` takes.
  const [first] = [create(), create('Other')];
  first.dispose();
  create();
  // The second disposal must do nothing: its id now belongs to the newer provider, which would
  // otherwise vanish.
  first.dispose();
  // The list follows the order of registration, not the numbers, so the reused `acme.files-0`
  // comes last.
  expect(registry.getImageFilesProviders()).toEqual([
    { id: 'acme.files-1', label: 'Other' },
    { id: 'acme.files-0', label: 'Acme' },
  ]);
  expect(apiSender.dataOf('image-files-provider-remove')).toEqual([{ id: 'acme.files-0' }]);
  expect(hasProvider()).toBe(true);
  expect(await registry.getFilesystemLayers('acme.files-0', image)).toBeUndefined();
  await expect(registry.getFilesystemLayers('none', image)).rejects.toThrow(
    'provider not found with id none',
  );
});

test('each layer tells what it changes, and what the image holds with it', async () => {
  const { registry, hasProvider } = await createRegistry();
  // The callback uses `files` before the assignment seems done, but it runs only when layers are
  // asked for, and by then `files` is set.
  const files = registry.create(extension, {
    async getFilesystemLayers() {
      const base: ImageLayer = { id: 'base', createdBy: 'COPY' };
      const change: ImageLayer = { id: 'change' };
      const rest = { mode: 0o644 };
      files
        .addDirectory(base, { path: '/etc', ...rest })
        .addFile(base, { path: '/etc/a', size: 10, ...rest })
        .addFile(base, { path: '/cache/x', size: 5, ...rest })
        .addSymlink(base, { path: '/link', linkPath: '/etc/a', ...rest });
      files
        .addWhiteout(change, '/etc/a')
        .addOpaqueWhiteout(change, '/cache')
        .addFile(change, { path: '/etc/b', size: 7, ...rest });
      return { layers: [base, change] };
    },
  });
  const { layers = [] } = (await registry.getFilesystemLayers(files.id, image)) ?? {};
  // The base adds four entries of 10 + 5 bytes; the folder and the link count 0. The change adds 7
  // bytes and removes `/etc/a`, hence -10. The opaque whiteout doesn't show in `removedCount`, yet
  // it hides the 5 bytes of `/cache/x`, so the stack holds 15 - 10 - 5 + 7 = 7.
  expect(layers).toMatchObject([
    {
      ...{ id: 'base', createdBy: 'COPY', sizeInArchive: 15, addedCount: 4, addedSize: 15, removedCount: 0 },
      stackTree: { size: 15 },
    },
    {
      ...{ id: 'change', sizeInArchive: 7, addedCount: 1, addedSize: 7, removedCount: 1, removedSize: -10 },
      stackTree: { size: 7 },
    },
  ]);
  const [base, change] = layers;
  // Walks down by names, in the change's stack unless another tree is given, and answers undefined
  // where a name is missing.
  const find = (path: string[], tree = change?.stackTree) => {
    let node = tree?.root;
    for (const name of path) node = node?.children.get(name);
    return node;
  };
  expect(find(['etc', 'a'])).toMatchObject({ hidden: true });
  // The base's own stack still shows the file: a later layer must not alter the trees of earlier
  // ones.
  expect(find(['etc', 'a'], base?.stackTree)).toMatchObject({ hidden: false, size: 10 });
  expect([find(['cache']), find(['cache', 'x'])]).toMatchObject([
    { hidden: false, size: 0 },
    { hidden: true },
  ]);
  // In the tree of the layer alone, an opaque whiteout appears as a hidden child named `*`.
  expect(find(['cache', '*'], change?.layerTree)).toMatchObject({ hidden: true });
  // The link comes from the base and is still in the change's stack. Its `uid` is the default, as
  // none was given.
  expect(find(['link'])?.data).toMatchObject({ type: 'symlink', linkPath: '/etc/a', size: 0, uid: 1 });
  files.dispose();
  expect(hasProvider()).toBe(false);
});
