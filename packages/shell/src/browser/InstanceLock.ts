import { createHash } from 'node:crypto';
import { mkdirSync, openSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { json } from 'node:stream/consumers';
import { setTimeout as delay } from 'node:timers/promises';

/** What a start that was refused tells the running instance. */
export interface SecondStart {
  argv: string[];
  workingDirectory: string;
  additionalData: unknown;
}

const LONGEST_SOCKET_PATH = 100;

/**
 * Lets one process at a time use a folder. The lock is the system's lock on a database file, so it ends with its process,
 * however that ends. Later starts reach the holder over a socket beside it.
 */
export class InstanceLock {
  readonly #folder: string;
  readonly #onSecondStart: (start: SecondStart) => void;
  #lock: DatabaseSync | undefined;
  #server: Server | undefined;

  constructor(folder: string, onSecondStart: (start: SecondStart) => void) {
    this.#folder = folder;
    this.#onSecondStart = onSecondStart;
  }

  /** Whether this process has the lock. When another has it, that one has been told of the start. */
  async request(start: SecondStart): Promise<boolean> {
    if (this.#lock) return true;
    mkdirSync(this.#folder, { recursive: true });
    const lock = new DatabaseSync(join(this.#folder, 'instance.lock'));
    try {
      lock.exec('PRAGMA journal_mode = MEMORY; PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE');
    } catch {
      lock.close();
      await tellHolder(this.#socketPath(), start);
      return false;
    }
    this.#lock = lock;
    await this.#listen();
    return true;
  }

  release(): void {
    this.#server?.close();
    this.#lock?.close();
    this.#lock = undefined;
  }

  async #listen(): Promise<void> {
    const path = this.#socketPath();
    // Only the holder of the lock gets here, so a socket that is there was left behind.
    if (process.platform !== 'win32') rmSync(path, { force: true });
    const server = createServer({ allowHalfOpen: true }, async connection => {
      connection.on('error', () => {});
      try {
        const start = await json(connection);
        connection.end();
        if (isSecondStart(start)) this.#onSecondStart(start);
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
    return `/proc/self/fd/${openSync(this.#folder, 'r')}/instance.sock`;
  }
}

/** The holder may have the lock and not listen yet, so this tries again for a while. */
async function tellHolder(path: string, start: SecondStart): Promise<void> {
  for (let attempt = 0; attempt < 40; attempt++) {
    if (await send(path, JSON.stringify(start))) return;
    await delay(50);
  }
  console.error('The running instance does not answer');
}

function send(path: string, text: string): Promise<boolean> {
  return new Promise(resolve => {
    const connection = connect(path, () => connection.end(text));
    connection.setTimeout(5000, () => connection.destroy());
    connection.on('error', () => resolve(false));
    // The holder ends its side once it has read everything.
    connection.on('close', () => resolve(true));
    connection.resume();
  });
}

function isSecondStart(value: unknown): value is SecondStart {
  return (
    typeof value === 'object' &&
    value !== null &&
    'argv' in value &&
    Array.isArray(value.argv) &&
    value.argv.every(argument => typeof argument === 'string') &&
    'workingDirectory' in value &&
    typeof value.workingDirectory === 'string'
  );
}
