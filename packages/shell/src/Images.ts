/**
 * Contract for pictures made from a file, bytes or a data address; emptiness can be asked.
 */
export interface Image {
  isEmpty(): boolean;
  toDataURL(): string;
}

export interface Images {
  createFromPath(path: string): Image;
  createFromBuffer(
    buffer: Buffer,
    options?: { width?: number; height?: number; scaleFactor?: number },
  ): Image;
  createFromDataURL(dataURL: string): Image;
}
