import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { type Browser, chromium, type Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { takePort } from './takePort.ts';

const ROOT = join(import.meta.dirname, '..', '..', '..');
const PROGRAM = join(ROOT, 'dist', 'main', 'index.js');
const HIDE_SYSTEM_ENGINE = pathToFileURL(join(ROOT, 'scripts/test/hideSystemEngine.mjs')).href;
const START_TIMEOUT = 60_000;

/** The real application in a process and a home folder of its own, as a user starts it. */
export class RunningApplication {
  #process: ChildProcess | undefined;
  #browser: Browser | undefined;
  #port = 0;
  #output = '';
  /** Whether somebody reads what it prints. */
  isRead = true;
  /** Whether it starts from a terminal of its own, which can be closed. */
  hasTerminal = false;

  private constructor(
    readonly home: string,
    private readonly env: NodeJS.ProcessEnv,
  ) {}

  /** Has a home folder of its own, whose user has been welcomed before, or the given one. */
  static async create(env: NodeJS.ProcessEnv = {}, home?: string): Promise<RunningApplication> {
    if (home) return new RunningApplication(home, env);
    const application = new RunningApplication(await mkdtemp(join(tmpdir(), 'velkor-home-')), env);
    await application.writeSettings({});
    return application;
  }

  /** Builds what changed; once for all tests of a file. */
  static async build(): Promise<void> {
    await promisify(execFile)(process.execPath, [join(ROOT, 'scripts', 'build.mjs')]);
  }

  get output(): string {
    return this.#output;
  }

  get pid(): number | undefined {
    return this.#process?.pid;
  }

  /** Answers the page of the main window. */
  start(...args: string[]): Promise<Page> {
    return this.startBy(PROGRAM, ...args);
  }

  /** Like `start`, but with a script that starts the program. */
  async startBy(script: string, ...args: string[]): Promise<Page> {
    this.#port = await takePort();
    this.launch(script, `--remote-debugging-port=${this.#port}`, ...args);
    return this.openedPage();
  }

  /** The page of the main window, once it is there; also another one, when its browser was started again. */
  async openedPage(): Promise<Page> {
    const address = `http://127.0.0.1:${this.#port}`;
    const deadline = Date.now() + START_TIMEOUT;
    while (Date.now() < deadline) {
      if (!this.#browser?.isConnected()) {
        // Electron knows nothing of what would be set by default.
        this.#browser = await chromium.connectOverCDP(address, { noDefaults: true }).catch(() => undefined);
      }
      const page = this.#browser
        ?.contexts()[0]
        ?.pages()
        .find(candidate => candidate.url().includes('/index.html'));
      if (page) {
        page.setDefaultTimeout(START_TIMEOUT);
        return page;
      }
      await sleep(50);
    }
    throw new Error(`The application showed no window:\n${this.#output}`);
  }

  /** In the stand-in for Electron, which opens no real window. */
  runInElectron(...args: string[]): void {
    this.launch(join(ROOT, 'packages/shell/src/testing/electron/runInElectron.ts'), ROOT, ...args);
  }

  /** Waits for no window. */
  launch(script: string, ...args: string[]): void {
    this.#process = this.#spawn(script, ...args);
  }

  /** Another start of the program with the same home folder. */
  run(...args: string[]): ChildProcess {
    return this.#spawn(PROGRAM, ...args);
  }

  #spawn(...args: string[]): ChildProcess {
    const child = spawn(process.execPath, ['--import', HIDE_SYSTEM_ENGINE, ...args], {
      stdio: ['pipe', 'pipe', 'pipe', 'ipc'],
      detached: this.hasTerminal,
      // Extensions use files of the user's, too, such as the credentials of engines.
      env: {
        ...process.env,
        HOME: this.home,
        XDG_RUNTIME_DIR: this.home,
        ...this.env,
        VELKOR_DESKTOP_HOME_DIR: this.home,
      },
    });
    for (const stream of [child.stdout, child.stderr]) {
      stream?.on('data', chunk => {
        this.#output += chunk;
      });
      if (!this.isRead) stream?.destroy();
    }
    return child;
  }

  /** Waits until the application has printed the text. */
  async printed(text: string): Promise<void> {
    await vi.waitFor(() => expect(this.#output).toContain(text), { timeout: START_TIMEOUT });
  }

  /** As the script that has started it does. */
  tell(message: string): void {
    this.#process?.send(message);
  }

  /** As when the script that has started it is killed. */
  disconnect(): void {
    this.#process?.disconnect();
  }

  signal(name: NodeJS.Signals): void {
    this.#process?.kill(name);
  }

  /** All that was started from the terminal hears of it. */
  closeTerminal(): void {
    if (this.pid) process.kill(-this.pid, 'SIGHUP');
  }

  async readSettings(): Promise<unknown> {
    return JSON.parse(await readFile(this.#settingsFile, 'utf-8'));
  }

  async writeSettings(settings: Record<string, unknown>): Promise<void> {
    await mkdir(dirname(this.#settingsFile), { recursive: true });
    await writeFile(this.#settingsFile, JSON.stringify({ 'welcome.version': 'initial', ...settings }));
  }

  get #settingsFile(): string {
    return join(this.home, 'configuration', 'settings.json');
  }

  /** Waits until the process has ended by itself; answers its exit code. */
  async ended(): Promise<number | null> {
    const child = this.#process;
    if (!child) return null;
    if (child.exitCode === null && child.signalCode === null) await once(child, 'exit');
    return child.exitCode;
  }

  async dispose(): Promise<void> {
    this.#process?.kill('SIGKILL');
    await this.ended();
    await rm(this.home, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
}
