import { type DisposableLike, env, provider, window } from '@velkor-desktop/api';
import { quoteAsCode } from '@velkor-desktop/core-api/quoteAsCode';
import { StrangeSocketError } from '@velkor-desktop/system/connectToEngine';

/** Tells of engines that run and aren't connected: the user may not open their sockets, or another user may have put them there. */
export class ClosedSockets {
  /** What tells of each, by path; nothing while nobody misses that engine. */
  readonly #notifications = new Map<string, DisposableLike | undefined>();

  /** Takes why an engine could not be asked. Mostly it just doesn't run. */
  note(socketPath: string, error: unknown): void {
    if (isRefusal(error)) this.#followRefusal(socketPath);
    if (error instanceof StrangeSocketError) this.#tellOfStranger(socketPath, error);
  }

  forget(socketPath: string): void {
    this.#notifications.get(socketPath)?.dispose();
    this.#notifications.delete(socketPath);
  }

  /** Forgets all others. */
  retain(socketPaths: readonly string[]): void {
    for (const socketPath of this.#notifications.keys()) {
      if (!socketPaths.includes(socketPath)) this.forget(socketPath);
    }
  }

  /** Who has no other engine would miss this one. In the first pass, others may not be connected yet. */
  #followRefusal(socketPath: string): void {
    const isFirst = !this.#notifications.has(socketPath);
    let notification = this.#notifications.get(socketPath);
    const connections = provider.getContainerConnections().map(({ connection }) => connection);
    if (connections.some(connection => connection.status() === 'started')) {
      notification?.dispose();
      notification = undefined;
    } else if (!isFirst) notification ??= tellOfRefusal(socketPath);
    this.#notifications.set(socketPath, notification);
  }

  /** Also who has another engine: somebody has made a context for this one. */
  #tellOfStranger(socketPath: string, { path }: StrangeSocketError): void {
    if (this.#notifications.has(socketPath)) return;
    const body = `${quoteAsCode(path)} belongs to another user, who could pose as your engine. Let it have its socket in a folder to which only you may write.`;
    this.#notifications.set(socketPath, warn('A Docker engine is not connected', body));
  }
}

/** Named pipes of Windows answer with another code than sockets. */
function isRefusal(error: unknown): boolean {
  return error instanceof Error && 'code' in error && ['EACCES', 'EPERM'].includes(String(error.code));
}

function tellOfRefusal(socketPath: string): DisposableLike {
  const group = env.isWindows ? 'docker-users' : 'docker';
  const advice = env.isMac
    ? 'It belongs to another account of this Mac. Start Docker in your own account.'
    : `Add your user to the group that may, mostly "${group}", then log in again.`;
  return warn('Docker refuses your user', `You may not open ${quoteAsCode(socketPath)}. ${advice}`);
}

function warn(title: string, body: string): DisposableLike {
  return window.showNotification({ title, body, type: 'warn', highlight: true, silent: true });
}
