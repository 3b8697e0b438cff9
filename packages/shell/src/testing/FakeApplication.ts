/*
 * Stands for the application in tests: what would reach the system is kept in fields or ignored,
 * and a test sets beforehand what the system would answer.
 */
import type { Application, LoginItemSettings } from '../Application.ts';
import { QuittableApplication } from '../QuittableApplication.ts';
import type { Window } from '../Window.ts';

/** An application that never ends the test's process: `exitCode` tells how it would have ended. */
export class FakeApplication extends QuittableApplication implements Application {
  name = 'Test';
  exitCode: number | undefined;
  loginItem: LoginItemSettings = {};
  wasOpenedAtLogin = false;
  launchItems: { path: string; enabled: boolean }[] = [];
  protected readonly windows: () => Window[];
  readonly commandLine = { appendSwitch: () => {} };
  #isInDock = true;
  readonly dock = {
    hide: () => {
      this.#isInDock = false;
    },
    show: async () => {
      this.#isInDock = true;
    },
    isVisible: () => this.#isInDock,
  };

  /**
   * Takes a function, not a list, so that it can be asked for the windows that are open at that
   * moment.
   */
  constructor(windows: () => Window[]) {
    super();
    this.windows = windows;
  }

  getVersion(): string {
    return '1.2.3';
  }

  getAppPath(): string {
    return '/opt/test';
  }

  /**
   * Ready from the start, though what waits for it still runs a little later.
   */
  async whenReady(): Promise<void> {}

  protected end(): void {
    this.exitCode = 0;
  }

  exit(exitCode = 0): void {
    this.exitCode = exitCode;
  }

  disableHardwareAcceleration(): void {}

  setAppUserModelId(): void {}

  showAboutPanel(): void {}

  setAsDefaultProtocolClient(): boolean {
    return true;
  }

  /**
   * Only kept for a test to look at: `getLoginItemSettings` answers from `wasOpenedAtLogin` and
   * `launchItems`, which this leaves alone.
   */
  setLoginItemSettings(settings: LoginItemSettings): void {
    this.loginItem = settings;
  }

  /** As Electron does, only with the entries of the program with which the given command line begins. */
  getLoginItemSettings({ path = process.execPath } = {}) {
    // A quoted program may contain spaces: `"C:\My App\a.exe" --hidden` gives `C:\My App\a.exe`.
    // Without quotes, the first space ends it.
    const program = /^"([^"]*)"/.exec(path)?.[1] ?? path.split(' ')[0];
    return {
      wasOpenedAtLogin: this.wasOpenedAtLogin,
      launchItems: this.launchItems.filter(item => item.path.toLowerCase() === program?.toLowerCase()),
    };
  }
}
