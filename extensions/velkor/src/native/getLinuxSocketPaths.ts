import { userInfo } from 'node:os';
import { join } from 'node:path';

/**
 * Where the engine of this user may have its socket. An application that was started outside the user's session, or the
 * engine, can know another folder than the system's own for it.
 */
export function getLinuxSocketPaths(): string[] {
  const folders = [process.env.XDG_RUNTIME_DIR, `/run/user/${userInfo().uid}`];
  const paths = folders.filter(Boolean).map(folder => join(folder ?? '', 'velkor', 'velkor.sock'));
  return [...new Set(paths)];
}
