import { Readable } from 'node:stream';
import { create, WriteEntry } from 'tar';

export interface PackFolderOptions {
  /** What to pack of the folder. */
  entries: readonly string[];
  /** Whether a folder among the entries stands for all that is in it. */
  isDeep?: boolean;
  /** A file that isn't in the folder. */
  addition?: { name: string; content: string };
}

/** Packs a folder for an engine, where all of it belongs to root, whoever owns it here. */
export function packFolder(cwd: string, { entries, isDeep = true, addition }: PackFolderOptions): Readable {
  const archive = create(
    {
      cwd,
      noDirRecurse: !isDeep,
      // Say, a file that has gone in the meantime, or a pipe.
      onwarn: (_code, warning) => console.warn(`Packing ${cwd}:`, warning),
      onWriteEntry: entry => {
        Object.assign(entry, { uid: 0, gid: 0, uname: undefined, gname: undefined });
        // Windows doesn't know which files are programs: in a container, none could be run.
        if (process.platform === 'win32') entry.mode = 0o755;
      },
    },
    addition
      ? [...entries, new WriteEntry({ path: addition.name, mode: 0o644 }, addition.content)]
      : [...entries],
  );
  return Readable.from(archive, { objectMode: false });
}
