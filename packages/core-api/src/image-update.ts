/** Whether the registry has a newer version of an image. */
export interface ImageUpdateStatus {
  status: 'normal' | 'skipped' | 'error';
  updateAvailable: boolean;
  /** Only of an available update. */
  remoteDigest?: string;
  message: string;
}

/** What became of one tag, or of an image without tags, in an update. */
export interface ImageUpdateResult {
  imageRef: string;
  updated: boolean;
  status: ImageUpdateStatus['status'] | 'updated';
  message: string;
}
