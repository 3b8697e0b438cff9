import { createHash } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { openSync, rmSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as delay } from 'node:timers/promises';
import { FileLock } from './FileLock.ts';
import type { InstanceLock, InstanceLockEvents } from './InstanceLock.ts';

const LONGEST_SOCKET_PATH = 100;
const LONGEST_SILENCE = 20_000;
/** The holder's answer to a start that it has taken note of. */
const HEARD = 'heard';

/** The lock is a file, and later starts reach its holder over a socket beside it. */
export class FileInstanceLock extends EventEmitter<InstanceLockEvents> implements InstanceLock {
  readonly #folder: string;
  readonly #lock: FileLock;
  #server: Server | undefined;
  /** Under it the system knows the folder, however long its path is. */
  #folderDescriptor: number | undefined;

  constructor(folder: string) {
    super();
    this.#folder = folder;
    this.#lock = new FileLock(join(folder, 'instance.lock'));
  }

  /** The holder of the lock may be about to listen, or about to end: then this tries again. */
  async request(start: unknown): Promise<boolean> {
    if (this.#lock.isHeld) return true;
    const deadline = performance.now() + LONGEST_SILENCE;
    while (!this.#lock.tryTake()) {
      if (await isHeard(this.#socketPath(), JSON.stringify(start))) return false;
      if (performance.now() > deadline) {
        throw new Error('The running instance does not answer. End its process, then start again.');
      }
      await delay(50);
    }
    await this.#listen();
    return true;
  }

  release(): void {
    this.#server?.close();
    this.#server = undefined;
    this.#lock.release();
  }

  async #listen(): Promise<void> {
    const path = this.#socketPath();
    // Only the holder of the lock gets here, so a socket that is there was left behind.
    if (process.platform !== 'win32') rmSync(path, { force: true });
    const server = createServer(async connection => {
      connection.on('error', () => {});
      try {
        const start: unknown = JSON.parse(await readLine(connection));
        // Without the answer, the other process tries to get the lock again.
        connection.end(this.#lock.isHeld ? HEARD : '', () => connection.destroy());
        if (this.#lock.isHeld) this.emit('second-instance', start);
      } catch (error) {
        console.error('A later start could not be understood', error);
      }
    });
    this.#server = server.unref();
    await new Promise<void>(resolve => {
      server.once('error', error => {
        console.error(`Later starts can't reach this one over ${path}`, error);
        resolve();
      });
      server.listen(path, resolve);
    });
  }

  #socketPath(): string {
    if (process.platform === 'win32') {
      const name = createHash('sha256').update(this.#folder.toLowerCase()).digest('hex').slice(0, 16);
      return `\\\\.\\pipe\\velkor-desktop-${name}`;
    }
    const path = join(this.#folder, 'instance.sock');
    if (path.length < LONGEST_SOCKET_PATH || process.platform !== 'linux') return path;
    this.#folderDescriptor ??= openSync(this.#folder, 'r');
    return `/proc/self/fd/${this.#folderDescriptor}/instance.sock`;
  }
}

/** The line's end is the message's: the pipes of Windows can't be ended in one direction only. */
async function readLine(connection: Socket): Promise<string> {
  let line = '';
  for await (const part of connection.setEncoding('utf-8').iterator({ destroyOnReturn: false })) {
    line += part;
    if (line.endsWith('\n')) break;
  }
  return line;
}

/** Tells the holder of the lock; answers whether it has taken note. */
async function isHeard(path: string, message: string): Promise<boolean> {
  const connection = connect(path);
  connection.setTimeout(LONGEST_SILENCE, () => connection.destroy());
  connection.write(`${message}\n`);
  return text(connection).then(
    answer => answer === HEARD,
    () => false,
  );
}
