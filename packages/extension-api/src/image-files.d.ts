import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { ImageFile, ImageFilesystemLayer } from '@velkor-desktop/core-api/image-files';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import type { DisposableLike } from './events.d.ts';

export type { ImageFile } from '@velkor-desktop/core-api/image-files';

/** What one layer of an image adds and removes, filled through the `ImageFiles`. */
export type ImageLayer = Pick<
  ImageFilesystemLayer,
  'id' | 'createdBy' | 'files' | 'whiteouts' | 'opaqueWhiteouts'
>;

/** The lowest layer first. */
export interface ImageLayers {
  layers: ImageLayer[];
}

export interface ImageFilesProvider {
  getFilesystemLayers(image: EngineImageInfo, token?: CancellationToken): Promise<ImageLayers | undefined>;
}

export interface ImageFilesProviderMetadata {
  /** The extension's display name when not given. */
  label?: string;
}

type ImageFileOptions = Pick<ImageFile, 'path' | 'mode'> &
  Partial<Pick<ImageFile, 'uid' | 'gid' | 'ctime' | 'atime' | 'mtime'>>;

/** The registration of an `ImageFilesProvider`, which also fills its layers. */
export interface ImageFiles extends DisposableLike {
  readonly id: string;
  addFile(layer: ImageLayer, file: ImageFileOptions & Pick<ImageFile, 'size'>): ImageFiles;
  addDirectory(layer: ImageLayer, directory: ImageFileOptions): ImageFiles;
  addSymlink(layer: ImageLayer, link: ImageFileOptions & { linkPath: string }): ImageFiles;
  /** The layer deletes the path. */
  addWhiteout(layer: ImageLayer, path: string): ImageFiles;
  /** The layer hides what earlier ones have in the directory. */
  addOpaqueWhiteout(layer: ImageLayer, path: string): ImageFiles;
}
