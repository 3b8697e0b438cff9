/*
 * Checks the round trip of image layers through `packLayers` and `unpackLayers`. One test compares
 * the unpacked trees with the originals and then looks for shared nodes; the other packs a very
 * large tree and checks that a timer gets its turn meanwhile.
 */
import { expect, test } from 'vitest';
import type { ImageFile } from '../image-files.ts';
import { FilesystemTree } from './FilesystemTree.ts';
import { packLayers, unpackLayers } from './packLayers.ts';

/**
 * The three times differ, so that a mix-up of them in packing would show.
 */
const file = (path: string, fields: Partial<ImageFile> = {}): ImageFile => ({
  ...{ path, type: 'file', mode: 0o4755, uid: 1, gid: 2, size: 3 },
  ...{ ctime: new Date(1), atime: new Date(2), mtime: new Date(3) },
  ...fields,
});

test('layers arrive as they were, and share what they shared', async () => {
  const base = new FilesystemTree('base');
  // The quotes and the line break must survive the JSON text.
  base.addPath('/usr/a "b"\n', file('/usr/a "b"\n'), 3, false);
  base.addPath('/empty', file('/empty', { type: 'directory', mtime: new Date(9) }), 0, true);
  base.addPath('/link', file('/link', { type: 'symlink', linkPath: '/usr' }), 0, false);
  const top = base.copy();
  top.hidePath('/empty');
  const counts = { addedCount: 1, modifiedCount: 2, removedCount: 3 };
  const sizes = { sizeInArchive: 4, addedSize: 5, modifiedSize: -6, removedSize: -7 };
  const layers = [
    { id: 'one', createdBy: 'COPY . .', ...counts, ...sizes, layerTree: base, stackTree: base },
    {
      id: 'two',
      whiteouts: ['/empty'],
      ...counts,
      ...sizes,
      layerTree: new FilesystemTree(''),
      stackTree: top,
    },
  ];
  const unpacked = unpackLayers(await packLayers({ layers }));
  const plain = ({ name, size, root }: FilesystemTree) => ({ name, size, root });
  // Cloning turns class instances into plain objects, so that only their data counts.
  expect(structuredClone(unpacked)).toEqual(
    structuredClone({
      layers: layers.map(layer => ({
        ...layer,
        layerTree: plain(layer.layerTree),
        stackTree: plain(layer.stackTree),
      })),
    }),
  );
  const [first, second] = unpacked.layers;
  // `toEqual` would also accept equal copies; `toBe` demands the very same node in both trees.
  expect(second?.stackTree.root.children.get('usr')).toBe(first?.stackTree.root.children.get('usr'));
});

test('other work goes on while the trees of many files are packed', async () => {
  const tree = new FilesystemTree('');
  for (let count = 0; count < 100_000; count++) tree.addPath(`/${count}`, file(`/${count}`), 3, false);
  const layer = { id: 'one', sizeInArchive: 0, layerTree: tree, stackTree: tree };
  const counts = { addedCount: 0, modifiedCount: 0, removedCount: 0 };
  const sizes = { addedSize: 0, modifiedSize: 0, removedSize: 0 };
  let hasGoneOn = false;
  // The callback can run only if `packLayers` yields to the event loop: awaiting settled promises
  // alone wouldn't let timers through.
  setTimeout(() => {
    hasGoneOn = true;
  });
  await packLayers({ layers: [{ ...layer, ...counts, ...sizes }] });
  expect(hasGoneOn).toBe(true);
});
