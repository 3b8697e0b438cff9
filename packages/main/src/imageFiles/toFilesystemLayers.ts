import type { ImageLayer } from '@velkor-desktop/api';
import { EventLoopYielder } from '@velkor-desktop/core-api/events/EventLoopYielder';
import type { ImageFilesystemLayer } from '@velkor-desktop/core-api/image-files';
import { FilesystemTree } from '@velkor-desktop/core-api/images/FilesystemTree';

/** Adds to each layer the file trees of itself and of the image up to it, and what it changes. The lowest layer is the first. */
export async function toFilesystemLayers(layers: ImageLayer[]): Promise<ImageFilesystemLayer[]> {
  const yielder = new EventLoopYielder();
  const result: ImageFilesystemLayer[] = [];
  let stack = new FilesystemTree('');
  for (const layer of layers) {
    // A copy counts its changes from zero.
    stack = stack.copy();
    // The lowest layer is all that there is so far: one tree serves for both, of what is often most of the image.
    const isLowest = result.length === 0 && !layer.whiteouts?.length && !layer.opaqueWhiteouts?.length;
    const layerTree = isLowest ? stack : new FilesystemTree('');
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
      if (yielder.isDue) await yielder.yield();
      const isDirectory = file.type === 'directory';
      stack.addPath(file.path, file, file.size, isDirectory);
      if (!isLowest) layerTree.addPath(file.path, file, file.size, isDirectory);
      sizeInArchive += file.size;
    }
    const { addedCount, modifiedCount, removedCount, addedSize, modifiedSize, removedSize } = stack;
    result.push({
      ...layer,
      ...{ layerTree, stackTree: stack, sizeInArchive },
      ...{ addedCount, modifiedCount, removedCount, addedSize, modifiedSize, removedSize },
    });
  }
  return result;
}
