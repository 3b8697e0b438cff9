import type { FilesystemTreeInfo, ImageFile } from '../image-files.ts';
import { FilesystemNode } from './FilesystemNode.ts';

/** The files of an image, or of one of its layers, with the counts and bytes of what was done to get there. */
export class FilesystemTree implements FilesystemTreeInfo {
  readonly name: string;
  root: FilesystemNode;
  /** Of all that is visible. */
  size = 0;

  addedCount = 0;
  modifiedCount = 0;
  removedCount = 0;
  addedSize = 0;
  /** Negative when modified files have become smaller. */
  modifiedSize = 0;
  /** Zero or negative. */
  removedSize = 0;

  /** Owns the nodes that no copy shares. */
  #owner = {};

  constructor(name: string) {
    this.name = name;
    this.root = new FilesystemNode('/', true, this.#owner);
  }

  /** Absent when there is nothing at the path; zero when it is hidden. */
  currentSize(path: string): number | undefined {
    const nodes = this.#find(split(path));
    return nodes && sizeOf(nodes);
  }

  isDirectory(path: string): boolean {
    return this.#isDirectory(this.#find(split(path)));
  }

  addPath(path: string, data: ImageFile, size: number, isDirectory: boolean): this {
    const names = split(path);
    const nodes = this.#find(names);
    const prior = nodes ? sizeOf(nodes) : 0;
    const wasDirectory = this.#isDirectory(nodes);
    if (wasDirectory) {
      this.modifiedCount++;
    } else if (prior !== 0) {
      this.modifiedCount++;
      this.modifiedSize += size - prior;
    } else {
      this.addedCount++;
      this.addedSize += size;
    }

    // A directory that is given again keeps what is in it.
    const change = wasDirectory && prior !== 0 ? 0 : size - prior;
    let node = this.#ownRoot();
    for (const name of names) {
      const child = node.ownChild(name) ?? node.addChild(name, isDirectory);
      if (child.hidden) reveal(child, isDirectory);
      child.size += change;
      node = child;
    }
    node.data = data;
    this.size += change;
    return this;
  }

  /** Deletes what is at the path. */
  hidePath(path: string): this {
    const nodes = this.#own(split(path));
    if (!nodes) return this;
    this.removedCount++;
    this.removedSize -= sizeOf(nodes);
    this.#shrink(nodes);
    (nodes.at(-1) ?? this.root).hidden = true;
    return this;
  }

  /** Deletes all that is in a directory, which itself stays. */
  hideDirectoryContent(path: string): this {
    const nodes = this.#own(split(path));
    if (!nodes) return this;
    this.#shrink(nodes);
    hideContent(nodes.at(-1) ?? this.root);
    return this;
  }

  /** Marks that a layer deletes the path, which the layer itself need not hold. */
  addWhiteout(path: string): this {
    let node = this.#ownRoot();
    const nodes = split(path).map(name => {
      node = node.ownChild(name) ?? node.addChild(name, false);
      return node;
    });
    this.#shrink(nodes);
    node.hidden = true;
    return this;
  }

  /** A tree to go on with: its counts start anew. What neither tree changes they share. */
  copy(): FilesystemTree {
    const copy = new FilesystemTree(this.name);
    copy.size = this.size;
    copy.root = this.root;
    this.#owner = {};
    return copy;
  }

  /** Takes the size of the last node from it and from all above it. */
  #shrink(nodes: FilesystemNode[]): void {
    const size = sizeOf(nodes);
    this.size -= size;
    for (const node of nodes) node.size -= size;
  }

  #ownRoot(): FilesystemNode {
    this.root = this.root.ownedBy(this.#owner);
    return this.root;
  }

  /** The nodes on the way to a path, without the root. */
  #find(names: string[]): FilesystemNode[] | undefined {
    const nodes: FilesystemNode[] = [];
    let node = this.root;
    for (const name of names) {
      const child = node.children.get(name);
      if (!child) return undefined;
      nodes.push(child);
      node = child;
    }
    return nodes;
  }

  /** The same for this tree to change. */
  #own(names: string[]): FilesystemNode[] | undefined {
    if (!this.#find(names)) return undefined;
    let node: FilesystemNode | undefined = this.#ownRoot();
    return names.flatMap(name => {
      node = node?.ownChild(name);
      return node ?? [];
    });
  }

  #isDirectory(nodes: FilesystemNode[] | undefined): boolean {
    if (!nodes || nodes.some(({ hidden }) => hidden)) return false;
    const { isDirectory, children } = nodes.at(-1) ?? this.root;
    return isDirectory || children.size > 0;
  }
}

function split(path: string): string[] {
  return path.split('/').filter(Boolean);
}

/** Something new stands where something was deleted. What was below that stays deleted. */
function reveal(node: FilesystemNode, isDirectory: boolean): void {
  hideContent(node);
  node.hidden = false;
  node.size = 0;
  node.isDirectory = isDirectory;
}

function hideContent(node: FilesystemNode): void {
  for (const name of node.children.keys()) {
    const child = node.ownChild(name);
    if (!child) continue;
    child.hidden = true;
    child.size = 0;
    hideContent(child);
  }
}

/** What the last node adds to the tree. */
function sizeOf(nodes: FilesystemNode[]): number {
  return nodes.some(({ hidden }) => hidden) ? 0 : (nodes.at(-1)?.size ?? 0);
}
