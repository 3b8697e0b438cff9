import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync, readlinkSync, rmSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import { Companion } from './Companion.ts';
import { DevToolsPipe } from './DevToolsPipe.ts';
import type { DevToolsSession } from './DevToolsSession.ts';

const LONGEST_END = 5000;

/** A running browser and the one window that it has. */
export class BrowserProcess {
  readonly pipe: DevToolsPipe;
  /** The page of its window. */
  readonly page: DevToolsSession;
  readonly targetId: string;
  readonly #process: ChildProcess;
  readonly #folder: string;
  #companion: Companion | undefined;
  #isClosing = false;

  private constructor(
    process: ChildProcess,
    folder: string,
    pipe: DevToolsPipe,
    { targetInfo, sessionId }: Protocol.Target.AttachedToTargetEvent,
  ) {
    this.#process = process;
    this.#folder = folder;
    this.pipe = pipe;
    this.page = pipe.session(sessionId);
    this.targetId = targetInfo.targetId;
    // A quick connection is there before the page, which then waits for it.
    this.page.tell('Runtime.runIfWaitingForDebugger');
    process.once('exit', (code, signal) => {
      if (!this.#isClosing && code !== 0) console.error(`The browser has ended (${signal ?? code})`);
    });
    // Windows that pages open are not wanted; who wants to know has heard of them.
    pipe.browser.on('Target.attachedToTarget', ({ targetInfo: { type, targetId } }) => {
      if (type === 'page') pipe.browser.tell('Target.closeTarget', { targetId });
    });
  }

  /** Starts the browser; its own folder and that of its companion lie in the given one. */
  static async start(path: string, args: string[], folder: string): Promise<BrowserProcess> {
    const profileFolder = join(folder, 'profile');
    mkdirSync(profileFolder, { recursive: true });
    await untilUnused(profileFolder);
    const child = spawn(path, [`--user-data-dir=${profileFolder}`, ...args], {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      // In a group of its own, Ctrl+C in the terminal reaches only the application, which then closes the browser.
      detached: process.platform !== 'win32',
    });
    const [, , errors, input, output] = child.stdio;
    if (!errors || !input || !output || !('write' in input) || !('setEncoding' in output)) {
      throw new Error(`${path} has no debugging pipe`);
    }
    let lastErrors = '';
    errors.on('data', (chunk: Buffer) => {
      lastErrors = (lastErrors + chunk).slice(-2000);
    });
    const pipe = new DevToolsPipe(input, output);

    const window = await new Promise<Protocol.Target.AttachedToTargetEvent>((resolve, reject) => {
      const fail = (reason: unknown) =>
        reject(new Error(`${path} did not open a window (${reason}).\n${lastErrors.trim()}`));
      child.once('error', fail);
      child.once('exit', code => fail(`it ended with code ${code}`));
      pipe.browser.on('Target.attachedToTarget', target => {
        if (target.targetInfo.type === 'page') resolve(target);
      });
      pipe.browser.tell('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'page' }, { type: 'service_worker' }],
      });
    });
    return new BrowserProcess(child, folder, pipe, window);
  }

  get companion(): Companion {
    this.#companion ??= new Companion(this.pipe, join(this.#folder, 'companion'));
    return this.#companion;
  }

  /** Resolves when the browser has written what it keeps, and has ended. */
  async close(): Promise<void> {
    if (this.#process.exitCode !== null || this.#process.signalCode !== null) return;
    this.#isClosing = true;
    const ended = new Promise(resolve => this.#process.once('exit', resolve));
    this.pipe.browser.tell('Browser.close');
    const timer = setTimeout(() => this.#process.kill('SIGKILL'), LONGEST_END);
    await ended;
    clearTimeout(timer);
  }
}

/**
 * Waits for a browser that still uses the folder: when the application is killed, its browser ends a moment later. A mark
 * that another machine or a dead process has left is taken away, or the browser would ask the user about it.
 */
async function untilUnused(profileFolder: string): Promise<void> {
  const mark = join(profileFolder, 'SingletonLock');
  for (let waited = 0; waited < LONGEST_END; waited += 50) {
    const pid = processOf(mark);
    if (pid === undefined) break;
    await delay(50);
  }
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie']) {
    rmSync(join(profileFolder, name), { force: true });
  }
}

/** The living process of this machine that the mark names. */
function processOf(mark: string): number | undefined {
  try {
    const [, host, pid] = /^(.*)-(\d+)$/.exec(readlinkSync(mark)) ?? [];
    if (host !== hostname()) return undefined;
    process.kill(Number(pid), 0);
    return Number(pid);
  } catch {
    return undefined;
  }
}
