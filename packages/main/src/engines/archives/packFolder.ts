import { Readable } from 'node:stream';
import { create, WriteEntry } from 'tar';

/** A file that isn't in the folder. */
export interface PackedFile {
  name: string;
  content: string;
}

/** Packs these files of a folder for an engine, where all belongs to root, whoever owns it here. */
export function packFolder(
  cwd: string,
  paths: Iterable<string>,
  additions: readonly PackedFile[] = [],
): Readable {
  const archive = create(
    {
      cwd,
      noDirRecurse: true,
      // Say, a file that has gone in the meantime, or a pipe.
      onwarn: (_code, warning) => console.warn(`Packing ${cwd}:`, warning),
      onWriteEntry: entry => {
        Object.assign(entry, { uid: 0, gid: 0, uname: undefined, gname: undefined });
        // Windows doesn't know which files are programs: in a container, none could be run.
        if (process.platform === 'win32') entry.mode = 0o755;
      },
    },
    [
      // Alone, a name that begins with "@" would mean what is in an archive.
      ...[...paths].map(path => `./${path}`),
      ...additions.map(({ name, content }) => new WriteEntry({ path: name, mode: 0o644 }, content)),
    ],
  );
  return Readable.from(archive, { objectMode: false });
}
