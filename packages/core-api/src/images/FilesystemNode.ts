import type { FilesystemNodeInfo, ImageFile } from '../image-files.ts';

type Children = ReadonlyMap<string, FilesystemNode>;

/** Most nodes are files: they share it here and on the way to the page. */
const NO_CHILDREN: Children = new Map();

/** A file, link or folder of an image. The trees of an image's layers share what is the same in them. */
export class FilesystemNode implements FilesystemNodeInfo {
  readonly name: string;
  data?: ImageFile;
  isDirectory: boolean;
  children: Children;
  /** In bytes; of a folder, all that is in it. */
  size = 0;
  /** Deleted, or covered by a later layer. */
  hidden = false;
  /** Who may change the node. */
  readonly #owner: object;
  /** The children once they are no longer shared. */
  #ownChildren: Map<string, FilesystemNode> | undefined;

  constructor(name: string, isDirectory: boolean, owner: object, children = NO_CHILDREN) {
    this.name = name;
    this.isDirectory = isDirectory;
    this.#owner = owner;
    this.children = children;
  }

  /** The node itself for its owner, and for anybody else a copy to change. */
  ownedBy(owner: object): FilesystemNode {
    if (this.#owner === owner) return this;
    const copy = new FilesystemNode(this.name, this.isDirectory, owner, this.children);
    if (this.data) copy.data = this.data;
    copy.size = this.size;
    copy.hidden = this.hidden;
    return copy;
  }

  /** The child as the owner's own. */
  ownChild(name: string): FilesystemNode | undefined {
    const child = this.children.get(name);
    const own = child?.ownedBy(this.#owner);
    if (own && own !== child) this.#setChild(own);
    return own;
  }

  addChild(name: string, isDirectory: boolean): FilesystemNode {
    const child = new FilesystemNode(name, isDirectory, this.#owner);
    this.#setChild(child);
    return child;
  }

  #setChild(child: FilesystemNode): void {
    this.#ownChildren ??= new Map(this.children);
    this.children = this.#ownChildren.set(child.name, child);
  }
}
