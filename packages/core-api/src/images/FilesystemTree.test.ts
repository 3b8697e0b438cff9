/*
 * Exercises the file tree of an image by adding, hiding, marking deletions and copying, then
 * looking at counts, sizes and nodes. Small helpers make the entries and reduce a tree to its
 * counts or its visible files. The first tests trace single rules by hand; the last compares a
 * long pseudo-random sequence of operations with a plain map from paths to sizes.
 */
import { expect, test } from 'vitest';
import type { ImageFile } from '../image-files.ts';
import type { FilesystemNode } from './FilesystemNode.ts';
import { FilesystemTree } from './FilesystemTree.ts';

function imageFile(path: string, type: ImageFile['type'] = 'file'): ImageFile {
  const time = new Date(0);
  return { path, type, mode: 0o644, uid: 0, gid: 0, ctime: time, atime: time, mtime: time, size: 0 };
}

/**
 * The tree reckons with the size given here, not with the one in the file's data, which stays 0.
 */
function add(tree: FilesystemTree, path: string, size: number): FilesystemTree {
  return tree.addPath(path, imageFile(path), size, false);
}

function addDirectory(tree: FilesystemTree, path: string): FilesystemTree {
  return tree.addPath(path, imageFile(path, 'directory'), 0, true);
}

function counts({
  addedCount,
  addedSize,
  modifiedCount,
  modifiedSize,
  removedCount,
  removedSize,
}: FilesystemTree) {
  return {
    added: [addedCount, addedSize],
    modified: [modifiedCount, modifiedSize],
    removed: [removedCount, removedSize],
  };
}

/** The sizes of the visible files by path. */
function visibleFiles(node: FilesystemNode, path = ''): [string, number][] {
  // A hidden node ends the descent, so nothing below a deleted directory is listed even though its
  // nodes are still there.
  if (node.hidden) return [];
  const own: [string, number][] = node.data?.type === 'file' ? [[path, node.size]] : [];
  return [...own, ...[...node.children].flatMap(([name, child]) => visibleFiles(child, `${path}/${name}`))];
}

test('counts what is added, modified and removed', () => {
  const tree = new FilesystemTree('layer');
  add(tree, '/a/b.txt', 10);
  expect(counts(tree)).toEqual({ added: [1, 10], modified: [0, 0], removed: [0, 0] });
  // The parent was made on the way to the file and has no directory flag; it counts as a directory
  // because it has children.
  expect(tree.root.children.get('a')?.isDirectory).toBe(false);
  expect(tree.isDirectory('a')).toBe(true);

  // Empty path segments are dropped, so this is the same file: 15 - 10 adds 5 to the modified
  // size.
  add(tree, 'a//b.txt', 15);
  expect(counts(tree)).toEqual({ added: [1, 10], modified: [1, 5], removed: [0, 0] });
  // A known directory counts as modified, but its 15 bytes of content stay.
  addDirectory(tree, '/a');
  expect(counts(tree)).toEqual({ added: [1, 10], modified: [2, 5], removed: [0, 0] });
  expect([tree.size, tree.currentSize('/a'), tree.currentSize('/a/b.txt')]).toEqual([15, 15, 15]);

  // The second call finds the node, now of size 0, and still counts a removal; the third finds
  // nothing and changes nothing.
  tree.hidePath('/a/b.txt').hidePath('/a/b.txt').hidePath('/a/c.txt');
  expect(counts(tree)).toEqual({ added: [1, 10], modified: [2, 5], removed: [2, -15] });
  expect([tree.size, tree.currentSize('/a'), tree.currentSize('/a/c.txt')]).toEqual([0, 0, undefined]);
  expect(tree.root.children.get('a')?.hidden).toBe(false);
});

test('counts an empty file that is there already as added', () => {
  // A prior size of 0 looks the same to the tree as no file, hence two additions.
  const tree = add(add(new FilesystemTree('layer'), '/link', 0), '/link', 0);
  expect(counts(tree)).toEqual({ added: [2, 0], modified: [0, 0], removed: [0, 0] });
});

test('shows a file again that a later layer adds after its deletion', () => {
  const tree = add(add(new FilesystemTree('stack'), '/d/f', 10), '/d/old', 1);
  // Hiding the content touches no counts, and the hidden file has a prior size of 0, so adding it
  // again is a third addition: 10 + 1 + 15 = 26.
  add(tree.hideDirectoryContent('/d'), '/d/f', 15);
  expect(visibleFiles(tree.root)).toEqual([['/d/f', 15]]);
  expect(tree.size).toBe(15);
  expect(counts(tree)).toEqual({ added: [3, 26], modified: [0, 0], removed: [0, 0] });

  // Adding below a deleted directory reveals the directory but keeps its former content hidden, so
  // its size restarts at 0 and becomes 2.
  add(tree.hidePath('/d'), '/d/new', 2);
  expect(visibleFiles(tree.root)).toEqual([['/d/new', 2]]);
  expect([tree.size, tree.currentSize('/d')]).toEqual([2, 2]);
});

test('marks what a layer deletes without holding it', () => {
  const tree = new FilesystemTree('layer').addWhiteout('/x/y');
  expect(tree.root.children.get('x')).toMatchObject({ size: 0, hidden: false });
  expect(tree.root.children.get('x')?.children.get('y')).toMatchObject({ size: 0, hidden: true });
  expect(counts(tree)).toEqual(counts(new FilesystemTree('empty')));
});

test('copies to a tree of its own, with counts that start anew', () => {
  const tree = add(add(add(new FilesystemTree('stack'), '/b', 1), '/a', 2), '/c', 3).hidePath('/a');
  const copy = tree.copy();
  expect(copy.root).toEqual(tree.root);
  expect([...copy.root.children.keys()]).toEqual(['b', 'a', 'c']);
  expect(copy.size).toBe(4);
  expect(counts(copy)).toEqual(counts(new FilesystemTree('empty')));
  // The copy changes nodes that it shares with the original, so it must replace them by its own
  // first.
  add(copy, '/b', 9).hidePath('/c');
  expect(visibleFiles(tree.root)).toEqual([
    ['/b', 1],
    ['/c', 3],
  ]);
  // The original gave up its ownership when it was copied, so its changes must not reach the copy
  // either.
  add(tree, '/b', 5).hideDirectoryContent('/');
  expect(visibleFiles(copy.root)).toEqual([['/b', 9]]);
});

test('holds the right files and sizes after any sequence of layers', () => {
  let seed = 1;
  // A fixed seed gives the same sequence in every run, so a failing step can be reproduced.
  const random = (below: number): number => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  let tree = new FilesystemTree('stack');
  const earlier: { tree: FilesystemTree; files: Map<string, number> }[] = [];
  const files = new Map<string, number>();
  const removeBelow = (path: string): void => {
    // The added slashes make a path match itself and what lies below it, but not a longer name
    // with the same beginning.
    for (const file of files.keys()) if (`${file}/`.startsWith(`${path}/`)) files.delete(file);
  };

  for (let step = 0; step < 3000; step++) {
    // Cuts about half of the paths to their first folder, such as "/d1" from "/d1/e2", so that
    // files lie at two depths.
    const directory = `/d${random(3)}/e${random(3)}`.slice(0, random(2) ? 3 : undefined);
    const file = `${directory}/f${random(3)}`;
    const action = random(6);
    if (action === 0) {
      tree.hidePath(directory);
      removeBelow(directory);
    } else if (action === 1) {
      tree.hideDirectoryContent(directory);
      removeBelow(directory);
    } else if (action === 2) {
      tree.hidePath(file);
      removeBelow(file);
    } else if (action === 3) {
      // The model stays as it is, since giving a directory again neither removes nor restores
      // files.
      addDirectory(tree, directory);
    } else {
      const size = random(100);
      add(tree, file, size);
      files.set(file, size);
    }
    // Maps are compared regardless of order, which matters because a file added again keeps its
    // old place in the tree but goes to the end of the model.
    expect(new Map(visibleFiles(tree.root))).toEqual(files);
    expect(tree.size).toBe([...files.values()].reduce((sum, size) => sum + size, 0));
    if (step % 100 === 0) {
      // The model is copied too, as later steps go on changing it, while this tree is left alone
      // from here on.
      earlier.push({ tree, files: new Map(files) });
      tree = tree.copy();
    }
  }
  // Looks only after all steps, so that a later layer's change to a shared node would show up
  // here.
  for (const layer of earlier) expect(new Map(visibleFiles(layer.tree.root))).toEqual(layer.files);
});
