import type { FilesystemNodeInfo, ImageFile } from '../image-files.ts';

/** A file, link or folder of an image. */
export class FilesystemNode implements FilesystemNodeInfo {
  readonly name: string;
  data?: ImageFile;
  isDirectory: boolean;
  readonly children = new Map<string, FilesystemNode>();
  /** In bytes; of a folder, all that is in it. */
  size = 0;
  /** Deleted, or covered by a later layer. */
  hidden = false;

  constructor(name: string, isDirectory: boolean) {
    this.name = name;
    this.isDirectory = isDirectory;
  }

  addChild(name: string, isDirectory: boolean): FilesystemNode {
    const child = new FilesystemNode(name, isDirectory);
    this.children.set(name, child);
    return child;
  }

  copy(): FilesystemNode {
    const copy = new FilesystemNode(this.name, this.isDirectory);
    if (this.data) copy.data = this.data;
    copy.size = this.size;
    copy.hidden = this.hidden;
    for (const [name, child] of this.children) copy.children.set(name, child.copy());
    return copy;
  }
}
