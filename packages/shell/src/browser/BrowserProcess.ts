import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { mkdirSync, readFileSync, readlinkSync, rmSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import { Companion } from './Companion.ts';
import { DevToolsPipe } from './DevToolsPipe.ts';
import type { DevToolsSession } from './DevToolsSession.ts';

const LONGEST_END = 5000;
const ATTEMPTS = 3;

/** A running browser and the one window that it has. */
export class BrowserProcess {
  readonly pipe: DevToolsPipe;
  /** The page of its window. */
  readonly page: DevToolsSession;
  readonly targetId: string;
  /** Whether it was a failure that ended the browser. */
  readonly ended: Promise<boolean>;
  readonly #process: ChildProcess;
  readonly #folder: string;
  #companion: Companion | undefined;
  #isKilled = false;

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
    // A page that crashes before its first document would leave all commands without an answer.
    const fail = () => process.kill('SIGKILL');
    this.page.once('Inspector.targetCrashed', fail);
    this.page.once('Page.frameNavigated', () => this.page.off('Inspector.targetCrashed', fail));
    this.ended = new Promise(resolve => {
      process.once('exit', (code, signal) => {
        const hasFailed = code !== 0 && !this.#isKilled;
        if (hasFailed) console.error(`The browser has failed (${signal ?? code})`);
        resolve(hasFailed);
      });
    });
    // Windows that pages open are not wanted; who wants to know has heard of them.
    pipe.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo: { type, targetId } }) => {
      if (type !== 'page') return;
      // Closed while it still waits, the new window would stop the page that opened it for ever.
      pipe.session(sessionId).tell('Runtime.runIfWaitingForDebugger');
      pipe.browser.tell('Target.closeTarget', { targetId });
    });
  }

  /** Starts the browser; its own folder and that of its companion lie in the given one. */
  static async start(
    path: string,
    args: string[],
    folder: string,
    env: NodeJS.ProcessEnv = {},
  ): Promise<BrowserProcess> {
    const profileFolder = join(folder, 'profile');
    mkdirSync(profileFolder, { recursive: true });
    for (let attempt = 1; ; attempt++) {
      // Where nothing has to be waited for, the browser starts before the caller goes on, which can then use the time.
      if (userOf(profileFolder)) await waitForFormer(profileFolder);
      removeMarks(profileFolder);
      try {
        return await BrowserProcess.#open(path, args, folder, profileFolder, env);
      } catch (error: unknown) {
        // The browser of a killed application may have been starting, and have taken the folder only now.
        if (attempt === ATTEMPTS) throw error;
      }
    }
  }

  static async #open(
    path: string,
    args: string[],
    folder: string,
    profileFolder: string,
    env: NodeJS.ProcessEnv,
  ): Promise<BrowserProcess> {
    const child = spawn(path, [`--user-data-dir=${profileFolder}`, ...args], {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      env: { ...process.env, ...env },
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

    return new Promise((resolve, reject) => {
      const fail = (reason: unknown) =>
        reject(new Error(`${path} did not open a window (${reason}).\n${lastErrors.trim()}`));
      child.once('error', fail);
      child.once('exit', code => fail(`it ended with code ${code}`));
      const onAttached = (target: Protocol.Target.AttachedToTargetEvent) => {
        if (target.targetInfo.type !== 'page') return;
        pipe.browser.off('Target.attachedToTarget', onAttached);
        // At once: that the page has crashed may be the next message.
        resolve(new BrowserProcess(child, folder, pipe, target));
      };
      pipe.browser.on('Target.attachedToTarget', onAttached);
      pipe.browser.tell('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'page' }, { type: 'service_worker' }],
      });
    });
  }

  get companion(): Companion {
    this.#companion ??= new Companion(this.pipe, join(this.#folder, 'companion'));
    return this.#companion;
  }

  /** Resolves when the browser has written what it keeps, and has ended. */
  async close(): Promise<void> {
    this.pipe.browser.tell('Browser.close');
    const timer = setTimeout(() => {
      this.#isKilled = true;
      this.#process.kill('SIGKILL');
    }, LONGEST_END);
    await this.ended;
    clearTimeout(timer);
  }
}

/** When the application is killed, its browser ends a moment later; one that doesn't is ended. */
async function waitForFormer(profileFolder: string): Promise<void> {
  for (let waited = 0; waited < LONGEST_END; waited += 50) {
    if (!userOf(profileFolder)) return;
    await delay(50);
  }
  const pid = userOf(profileFolder);
  if (pid && commandLineOf(pid).includes(profileFolder)) process.kill(pid, 'SIGKILL');
}

/** The living process of this machine that has marked the folder as its own. */
function userOf(profileFolder: string): number | undefined {
  try {
    const [, host, pid] = /^(.*)-(\d+)$/.exec(readlinkSync(join(profileFolder, 'SingletonLock'))) ?? [];
    return host === hostname() && process.kill(Number(pid), 0) ? Number(pid) : undefined;
  } catch {
    return undefined;
  }
}

/** The system may have given the id to another program since. */
function commandLineOf(pid: number): string {
  return process.platform === 'linux'
    ? readFileSync(`/proc/${pid}/cmdline`, 'utf-8')
    : execFileSync('ps', ['-ww', '-o', 'command=', '-p', String(pid)], { encoding: 'utf-8' });
}

/** Of marks that another machine or a dead process has left, the browser would ask the user. */
function removeMarks(profileFolder: string): void {
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie']) {
    rmSync(join(profileFolder, name), { force: true });
  }
}
