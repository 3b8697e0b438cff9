import { once } from 'node:events';
import { chmodSync } from 'node:fs';
import { chmod, lstat, mkdir, rm } from 'node:fs/promises';
import { connect, type Server } from 'node:net';
import { userInfo } from 'node:os';
import { dirname } from 'node:path';
import { env } from '@velkor-desktop/api';

/** Listens on a Unix socket in a folder that only the user can enter, or on a named pipe of Windows. */
export async function listenLocally(server: Server, path: string): Promise<void> {
  if (!env.isWindows) {
    await mkdir(dirname(path), { recursive: true });
    await chmod(dirname(path), 0o700);
    await removeLeftover(path);
  }
  const listening = once(server, 'listening');
  server.listen(path);
  if (!env.isWindows && server.listening) chmodSync(path, 0o600);
  await listening;
}

/** A killed application leaves its socket behind. One that is in use, or somebody else's, stays. */
async function removeLeftover(path: string): Promise<void> {
  const stats = await lstat(path).catch(() => undefined);
  if (stats?.isSocket() && stats.uid === userInfo().uid && !(await answers(path))) await rm(path);
}

async function answers(path: string): Promise<boolean> {
  const socket = connect(path);
  try {
    await once(socket, 'connect');
    return true;
  } catch {
    return false;
  } finally {
    socket.destroy();
  }
}
