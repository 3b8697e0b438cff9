import { lstatSync, readlinkSync, realpathSync, statSync } from 'node:fs';
import { connect, type Socket } from 'node:net';
import { dirname, resolve } from 'node:path';

const WRITABLE_BY_ALL = 0o002;

/** Another user can have put the socket in its place. */
export class StrangeSocketError extends Error {
  readonly path: string;

  constructor(path: string, folder: string) {
    super(
      `${path} belongs to another user, and everybody may write to ${folder}. Let the engine have its socket elsewhere`,
    );
    this.path = path;
  }
}

/**
 * Connects to an engine's unix socket or Windows named pipe. An engine gets to see the user's logins for registries, so this
 * throws a `StrangeSocketError` rather than tell them to another user.
 */
export function connectToEngine(socketPath: string): Socket {
  const user = process.geteuid?.();
  if (user === undefined) return connect(socketPath);
  try {
    refuseStrangers(socketPath, user);
  } catch (error: unknown) {
    if (error instanceof StrangeSocketError) throw error;
    // The connection tells that nothing is there. With the slash it finds no socket that somebody puts there only now.
    return connect(`${socketPath}/`);
  }
  return connect(socketPath);
}

/**
 * Looks at the whole way, links included, for what lies where everybody may write. Elsewhere the owner says nothing: in a
 * sandbox, root looks like somebody else.
 */
function refuseStrangers(path: string, user: number): void {
  const folder = dirname(path);
  if (folder === path) return;
  refuseStrangers(folder, user);
  const entry = lstatSync(path);
  const isOpenToAll = (statSync(folder).mode & WRITABLE_BY_ALL) !== 0;
  if (isOpenToAll && entry.uid !== user && entry.uid !== 0) throw new StrangeSocketError(path, folder);
  if (entry.isSymbolicLink()) refuseStrangers(resolve(realpathSync(folder), readlinkSync(path)), user);
}
