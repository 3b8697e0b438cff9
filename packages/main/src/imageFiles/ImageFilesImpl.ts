/*
 * Collects files, folders, links and removals into the layer that the caller hands in, changing
 * that object directly. The adding methods return `this`, so calls can be chained. The lists of a
 * layer are created on first use, so one without changes keeps them absent.
 */
import type { ImageFiles, ImageLayer } from '@velkor-desktop/api';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ImageFile } from '@velkor-desktop/core-api/image-files';

/** The registration of a provider of images' files, which also fills its layers. */
export class ImageFilesImpl implements ImageFiles {
  constructor(
    readonly id: string,
    private readonly registration: Disposable,
  ) {}

  addFile(layer: ImageLayer, file: Parameters<ImageFiles['addFile']>[1]): this {
    return this.#add(layer, { type: 'file', ...file });
  }

  addDirectory(layer: ImageLayer, directory: Parameters<ImageFiles['addDirectory']>[1]): this {
    // `type` and `size` follow the spread, so they win over whatever the given object holds: a
    // folder counts 0 bytes.
    return this.#add(layer, { ...directory, type: 'directory', size: 0 });
  }

  addSymlink(layer: ImageLayer, link: Parameters<ImageFiles['addSymlink']>[1]): this {
    return this.#add(layer, { ...link, type: 'symlink', size: 0 });
  }

  addWhiteout(layer: ImageLayer, path: string): this {
    layer.whiteouts ??= [];
    layer.whiteouts.push(path);
    return this;
  }

  /**
   * Kept apart from plain whiteouts: those remove the path itself, while an opaque one hides what
   * lower layers hold inside the folder.
   */
  addOpaqueWhiteout(layer: ImageLayer, path: string): this {
    layer.opaqueWhiteouts ??= [];
    layer.opaqueWhiteouts.push(path);
    return this;
  }

  dispose(): void {
    this.registration.dispose();
  }

  #add(
    layer: ImageLayer,
    {
      path,
      type,
      mode,
      uid = 1,
      gid = 1,
      ctime,
      atime,
      mtime,
      size,
      linkPath,
    }: Pick<ImageFile, 'path' | 'type' | 'mode' | 'size'> & Partial<ImageFile>,
  ): this {
    // One moment serves for whichever times are missing, so they are equal within an entry.
    const now = new Date();
    const times = { ctime: ctime ?? now, atime: atime ?? now, mtime: mtime ?? now };
    const file: ImageFile = { path, type, mode, uid, gid, ...times, size };
    // Set only when given, so entries other than links don't carry an undefined `linkPath`.
    if (linkPath !== undefined) file.linkPath = linkPath;
    layer.files ??= [];
    layer.files.push(file);
    return this;
  }
}
