import { Readable } from 'node:stream';
import { pack } from 'tar-fs';

interface PackFolderOptions {
  /** What to pack of the folder, by relative paths; all of it when not given. */
  entries?: string[];
  ignore?: (path: string) => boolean;
  /** A file that isn't in the folder. */
  addition?: { name: string; content: string };
}

/** Packs a folder for an engine, where all of it belongs to root, whoever owns it here. */
export function packFolder(folder: string, { addition, ...options }: PackFolderOptions = {}): Readable {
  const packing = {
    ...options,
    // The permissions as they are, and no failure over what has no content, such as pipes.
    umask: 0,
    strict: false,
    map: <Header extends object>(header: Header) => ({ ...header, uid: 0, gid: 0 }),
    finalize: !addition,
    finish: (archive: ReturnType<typeof pack>) => {
      if (!addition) return;
      archive.entry({ name: addition.name }, addition.content);
      archive.finalize();
    },
  };
  return Readable.from(pack(folder, packing), { objectMode: false });
}
