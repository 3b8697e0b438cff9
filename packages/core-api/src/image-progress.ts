/** What an engine reports while it pulls an image. */
export interface ImagePullProgress {
  /** The layer. */
  id?: string;
  status?: string;
  /** The layer's progress bar as text. */
  progress?: string;
  progressDetail?: { current?: number; total?: number };
  error?: string;
  errorDetail?: { message?: string };
}

/** What an engine reports while it builds an image; it pulls the base images on the way. */
export interface ImageBuildProgress extends ImagePullProgress {
  stream?: string;
  /** Carries the id of the image once it is built. */
  aux?: { ID?: string };
}
