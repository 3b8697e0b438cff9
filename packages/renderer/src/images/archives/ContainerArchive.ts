/** A container's exported file system, of which an image is to be made. */
export interface ContainerArchive {
  imagePath: string;
  nameWhenImporting: string;
}

/** Proposes the file's name, without its ending, as the image's. */
export function createContainerArchive(path: string): ContainerArchive {
  const imagePath = path.replaceAll('\\', '/');
  const file = imagePath.slice(imagePath.lastIndexOf('/') + 1);
  return { imagePath, nameWhenImporting: file.replace(/\.[^.]*$/, '') };
}
