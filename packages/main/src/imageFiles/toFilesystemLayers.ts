import type { ImageLayer } from '@velkor-desktop/api';
import type { ImageFilesystemLayer } from '@velkor-desktop/core-api/image-files';
import { FilesystemTree } from '@velkor-desktop/core-api/images/FilesystemTree';

/** Adds to each layer the file trees of itself and of the image up to it, and what it changes. The lowest layer is the first. */
export function toFilesystemLayers(layers: ImageLayer[]): ImageFilesystemLayer[] {
  let stack = new FilesystemTree('');
  return layers.map(layer => {
    // A copy counts its changes from zero.
    stack = stack.copy();
    const layerTree = new FilesystemTree('');
    for (const path of layer.whiteouts ?? []) {
      stack.hidePath(path);
      layerTree.addWhiteout(path);
    }
    for (const path of layer.opaqueWhiteouts ?? []) {
      stack.hideDirectoryContent(path);
      layerTree.addWhiteout(`${path}/*`);
    }
    let sizeInArchive = 0;
    for (const file of layer.files ?? []) {
      const isDirectory = file.type === 'directory';
      stack.addPath(file.path, file, file.size, isDirectory);
      layerTree.addPath(file.path, file, file.size, isDirectory);
      sizeInArchive += file.size;
    }
    const { addedCount, modifiedCount, removedCount, addedSize, modifiedSize, removedSize } = stack;
    return {
      ...layer,
      ...{ layerTree, stackTree: stack, sizeInArchive },
      ...{ addedCount, modifiedCount, removedCount, addedSize, modifiedSize, removedSize },
    };
  });
}
