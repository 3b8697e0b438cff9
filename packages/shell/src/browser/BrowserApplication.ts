import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Application } from '../Application.ts';
import { QuittableApplication } from '../QuittableApplication.ts';
import { quitOnSignals } from '../quitOnSignals.ts';
import type { Window } from '../Window.ts';

export interface BrowserApplicationOptions {
  installFolder: string;
  windows: () => Window[];
  /** Starts the browser; the application is ready when its window is there. */
  start: () => Promise<void>;
  /** Closes the browser. */
  stop: () => Promise<void>;
  showAbout: (message: string) => void;
}

/** The application when its windows are those of a browser. */
export class BrowserApplication extends QuittableApplication implements Application {
  name: string;
  /** Switches of the browser, from the time before it starts. */
  readonly switches = new Map<string, string | undefined>();
  readonly commandLine = {
    appendSwitch: (name: string, value?: string) => void this.switches.set(name, value),
  };
  readonly #options: BrowserApplicationOptions;
  readonly #manifest: { name: string; productName?: string; version: string };
  #ready: Promise<void> | undefined;

  constructor(options: BrowserApplicationOptions) {
    super();
    this.#options = options;
    this.#manifest = JSON.parse(readFileSync(join(options.installFolder, 'package.json'), 'utf-8'));
    this.name = this.#manifest.productName ?? this.#manifest.name;
    // By its class, the desktop knows whose window it is.
    this.switches.set('class', this.#manifest.name);
    quitOnSignals(this);
  }

  getVersion(): string {
    return this.#manifest.version;
  }

  getAppPath(): string {
    return this.#options.installFolder;
  }

  whenReady(): Promise<void> {
    this.#ready ??= this.#options.start();
    return this.#ready;
  }

  exit(exitCode = 0): void {
    // The browser ends by itself when its pipe closes.
    process.exit(exitCode);
  }

  disableHardwareAcceleration(): void {
    this.switches.set('disable-gpu', undefined);
  }

  /** Only Windows groups windows by such an id, and the browser has its own there. */
  setAppUserModelId(): void {}

  showAboutPanel(): void {
    this.#options.showAbout(`Version ${this.getVersion()}`);
  }

  /** The system would start a browser shell for each link, not this one. */
  setAsDefaultProtocolClient(): boolean {
    return false;
  }

  protected windows(): Window[] {
    return this.#options.windows();
  }

  protected end(): void {
    const exit = () => this.exit();
    this.#options.stop().then(exit, exit);
  }
}
