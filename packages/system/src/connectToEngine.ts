import { lstatSync, readlinkSync, realpathSync, statSync } from 'node:fs';
import { connect, type Socket } from 'node:net';
import { dirname, resolve } from 'node:path';

const WRITABLE_BY_ALL = 0o002;
/** On macOS; Linux takes a few more. */
export const LONGEST_SOCKET_PATH = 103;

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
 * Others can turn a link such as `/var/run/docker.sock` to their engine, which isn't to get what was meant for this one. Answers
 * with the link itself where it leads nowhere or may be another user's, since the connection then tells so, and where only the
 * link is short enough for a socket.
 */
export function followLink(socketPath: string): string {
  const user = process.geteuid?.();
  if (user === undefined) return socketPath;
  try {
    const end = refuseStrangers(socketPath, user);
    return Buffer.byteLength(end) <= LONGEST_SOCKET_PATH ? end : socketPath;
  } catch {
    return socketPath;
  }
}

/**
 * Looks at the whole way, links included, for what lies where everybody may write, and answers where it ends. Elsewhere the
 * owner says nothing: in a sandbox, root looks like somebody else.
 */
function refuseStrangers(path: string, user: number): string {
  const folder = dirname(path);
  if (folder === path) return path;
  refuseStrangers(folder, user);
  const entry = lstatSync(path);
  const isOpenToAll = (statSync(folder).mode & WRITABLE_BY_ALL) !== 0;
  if (isOpenToAll && entry.uid !== user && entry.uid !== 0) throw new StrangeSocketError(path, folder);
  if (!entry.isSymbolicLink()) return path;
  return refuseStrangers(resolve(realpathSync(folder), readlinkSync(path)), user);
}
