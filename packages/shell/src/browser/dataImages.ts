/*
 * Turns files, buffers and ready data URLs into images that hold nothing but a data URL, so that
 * the browser can take them without reading a file itself.
 */
import { readFileSync } from 'node:fs';
import { lookup } from 'mrmime';
import type { Image, Images } from '../Images.ts';

class DataImage implements Image {
  readonly #dataUrl: string;

  constructor(dataUrl: string) {
    this.#dataUrl = dataUrl;
  }

  isEmpty(): boolean {
    return this.#dataUrl === '';
  }

  toDataURL(): string {
    return this.#dataUrl;
  }
}

/** Images as the browser takes them. */
export const dataImages: Images = {
  createFromPath(path) {
    try {
      return new DataImage(`data:${lookup(path)};base64,${readFileSync(path, 'base64')}`);
    } catch {
      // A path that can't be read throws nothing: the caller gets an image whose `isEmpty()` is
      // true.
      return new DataImage('');
    }
  },
  createFromBuffer: buffer => new DataImage(`data:image/png;base64,${buffer.toString('base64')}`),
  createFromDataURL: dataUrl => new DataImage(dataUrl),
};
