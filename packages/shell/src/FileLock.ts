import { randomUUID } from 'node:crypto';
import { chmodSync, mkdirSync, rmSync, truncateSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as delay } from 'node:timers/promises';

/** What SQLite answers while another process has the lock. */
const SQLITE_BUSY = 5;
/** What it answers when the file has been damaged. */
const SQLITE_NOTADB = 26;
const PAUSE = 50;

/**
 * Lets one process at a time have a file. It is the system's lock on a database file, so it ends with its process, however
 * that ends. The file's folder becomes private: whoever can read the file could lock it.
 */
export class FileLock {
  readonly #path: string;
  #database: DatabaseSync | undefined;
  #isWaiting = false;

  constructor(path: string) {
    this.#path = path;
  }

  get isHeld(): boolean {
    return this.#database !== undefined;
  }

  /** Answers whether this process has the lock now. */
  tryTake(): boolean {
    if (this.#database) return true;
    const folder = dirname(this.#path);
    try {
      mkdirSync(folder, { recursive: true });
      chmodSync(folder, 0o700);
      this.#database = openLocked(this.#path);
      // Only at first, since whoever waits asks again and again.
      if (!this.#database && !this.#isWaiting) requireLocks(folder);
    } catch (cause: unknown) {
      const reason = cause instanceof Error ? cause.message : cause;
      throw new Error(
        `It keeps its data in ${folder}, and can't write there (${reason}). Change that, or name another folder in the environment variable VELKOR_DESKTOP_HOME_DIR.`,
        { cause },
      );
    }
    this.#isWaiting = !this.#database;
    return this.isHeld;
  }

  /** Waits until the lock is free; answers false when it was not within the time. No system tells when a lock ends. */
  async take(milliseconds: number): Promise<boolean> {
    const deadline = performance.now() + milliseconds;
    while (!this.tryTake()) {
      if (performance.now() > deadline) return false;
      await delay(PAUSE);
    }
    return true;
  }

  release(): void {
    this.#database?.close();
    this.#database = undefined;
  }
}

/** Answers nothing while another process has the lock. */
function openLocked(path: string): DatabaseSync | undefined {
  const database = new DatabaseSync(path);
  try {
    database.exec('PRAGMA journal_mode = MEMORY; PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE');
    return database;
  } catch (error: unknown) {
    database.close();
    const code = error instanceof Error && 'errcode' in error ? error.errcode : undefined;
    if (code === SQLITE_BUSY) return undefined;
    if (code !== SQLITE_NOTADB) throw error;
    // Nothing is kept in it, and emptied in its place it stays the file that other processes ask for.
    truncateSync(path);
    return openLocked(path);
  }
}

/** Some network drives refuse each lock as if somebody had it. */
function requireLocks(folder: string): void {
  const path = join(folder, `${randomUUID()}.lock`);
  const database = openLocked(path);
  database?.close();
  rmSync(path, { force: true });
  if (!database) throw new Error("its drive can't lock files");
}
