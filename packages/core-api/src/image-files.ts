/** A provider of images' files that an extension offers. */
export interface ImageFilesInfo {
  id: string;
  label: string;
}

export interface ImageFilesystemLayers {
  /** The lowest first. */
  layers: ImageFilesystemLayer[];
}

/** Sizes are in bytes; what was removed counts as negative. */
export interface ImageFilesystemLayer {
  id: string;
  /** The build instruction that made the layer. */
  createdBy?: string;
  files?: ImageFile[];
  /** Paths that the layer deletes. */
  whiteouts?: string[];
  /** Directories whose earlier content the layer hides. */
  opaqueWhiteouts?: string[];
  /** What this layer alone holds; what it deletes is there as hidden nodes. */
  layerTree: FilesystemTreeInfo;
  /** The whole image up to this layer. */
  stackTree: FilesystemTreeInfo;
  sizeInArchive: number;
  addedCount: number;
  modifiedCount: number;
  removedCount: number;
  addedSize: number;
  modifiedSize: number;
  removedSize: number;
}

export interface ImageFile {
  path: string;
  type: 'file' | 'directory' | 'symlink';
  /** The permission bits. */
  mode: number;
  uid: number;
  gid: number;
  ctime: Date;
  atime: Date;
  mtime: Date;
  size: number;
  /** The target of a symbolic link. */
  linkPath?: string;
}

/** The fields of a file tree, which is what crosses the bridge of it. */
export interface FilesystemTreeInfo {
  name: string;
  root: FilesystemNodeInfo;
  size: number;
}

export interface FilesystemNodeInfo {
  name: string;
  /** Absent for a directory that is only there as a parent. */
  data?: ImageFile;
  isDirectory: boolean;
  children: ReadonlyMap<string, FilesystemNodeInfo>;
  size: number;
  hidden: boolean;
}
