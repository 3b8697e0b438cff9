import type { DownloadReporter } from '../installation/DownloadReporter.ts';

/** The image of an extension made for Docker Desktop, with its files unpacked. */
export interface UnpackedImage {
  /** The image as the user, or the catalog, names it. */
  reference: string;
  /** By its digest, so that the backend stays that of the page whatever becomes of a tag. */
  permanentName: string;
  labels: Record<string, string>;
  /** Holds all files of the image. It stays as it is, and is its owner's to remove. */
  folder: string;
  /** The extension's id in the catalog, where it comes from there. */
  extensionId?: string | undefined;
}

/** Takes over the images that turn out to hold an extension made for Docker Desktop. */
export interface DockerDesktopImages {
  /**
   * Puts the extension in place, starts its backend and shows its pages. Fails with the reason, and then leaves things as
   * they were.
   */
  setupContribution(image: UnpackedImage, reporter: DownloadReporter): Promise<void>;
}

/** Under this symbol the container holds the `DockerDesktopImages`. */
export const DockerDesktopImages = Symbol.for('DockerDesktopImages');
