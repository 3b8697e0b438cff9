import type { FilesystemTreeInfo, ImageFile } from '../image-files.ts';
import { FilesystemNode } from './FilesystemNode.ts';

/** The files of an image, or of one of its layers, with the counts and bytes of what was done to get there. */
export class FilesystemTree implements FilesystemTreeInfo {
  readonly name: string;
  root = new FilesystemNode('/', true);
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

  constructor(name: string) {
    this.name = name;
  }

  /** Absent when there is nothing at the path; zero when it is hidden. */
  currentSize(path: string): number | undefined {
    const nodes = this.#find(path);
    return nodes && sizeOf(nodes);
  }

  isDirectory(path: string): boolean {
    const nodes = this.#find(path);
    if (!nodes || nodes.some(({ hidden }) => hidden)) return false;
    const { isDirectory, children } = nodes.at(-1) ?? this.root;
    return isDirectory || children.size > 0;
  }

  addPath(path: string, data: ImageFile, size: number, isDirectory: boolean): this {
    const prior = this.currentSize(path) ?? 0;
    const wasDirectory = this.isDirectory(path);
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
    let node = this.root;
    for (const name of split(path)) {
      const child = node.children.get(name) ?? node.addChild(name, isDirectory);
      if (child.hidden) this.#reveal(child, isDirectory);
      child.size += change;
      node = child;
    }
    node.data = data;
    this.size += change;
    return this;
  }

  /** Something new stands where something was deleted. What was below that stays deleted. */
  #reveal(node: FilesystemNode, isDirectory: boolean): void {
    for (const child of node.children.values()) this.hideRecursive(child);
    node.hidden = false;
    node.size = 0;
    node.isDirectory = isDirectory;
  }

  /** Deletes what is at the path. */
  hidePath(path: string): this {
    const nodes = this.#find(path);
    if (!nodes) return this;
    this.removedCount++;
    this.removedSize -= sizeOf(nodes);
    this.#shrink(nodes);
    (nodes.at(-1) ?? this.root).hidden = true;
    return this;
  }

  /** Deletes all that is in a directory, which itself stays. */
  hideDirectoryContent(path: string): this {
    const nodes = this.#find(path);
    if (!nodes) return this;
    this.#shrink(nodes);
    for (const child of (nodes.at(-1) ?? this.root).children.values()) this.hideRecursive(child);
    return this;
  }

  hideRecursive(node: FilesystemNode): this {
    node.hidden = true;
    node.size = 0;
    for (const child of node.children.values()) this.hideRecursive(child);
    return this;
  }

  /** Marks that a layer deletes the path, which the layer itself need not hold. */
  addWhiteout(path: string): this {
    let node = this.root;
    const nodes = split(path).map(name => {
      node = node.children.get(name) ?? node.addChild(name, false);
      return node;
    });
    this.#shrink(nodes);
    node.hidden = true;
    return this;
  }

  /** A tree to go on with: its counts start anew. */
  copy(): FilesystemTree {
    const copy = new FilesystemTree(this.name);
    copy.size = this.size;
    copy.root = this.root.copy();
    return copy;
  }

  /** Takes the size of the last node from it and from all above it. */
  #shrink(nodes: FilesystemNode[]): void {
    const size = sizeOf(nodes);
    this.size -= size;
    for (const node of nodes) node.size -= size;
  }

  /** The nodes on the way to the path, without the root. */
  #find(path: string): FilesystemNode[] | undefined {
    const nodes: FilesystemNode[] = [];
    let node = this.root;
    for (const name of split(path)) {
      const child = node.children.get(name);
      if (!child) return undefined;
      nodes.push(child);
      node = child;
    }
    return nodes;
  }
}

function split(path: string): string[] {
  return path.split('/').filter(Boolean);
}

/** What the last node adds to the tree. */
function sizeOf(nodes: FilesystemNode[]): number {
  return nodes.some(({ hidden }) => hidden) ? 0 : (nodes.at(-1)?.size ?? 0);
}
