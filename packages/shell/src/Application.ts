import type { Cancellable, Notices } from './Notices.ts';
import type { Page } from './Page.ts';

export type ApplicationEvents = {
  'will-finish-launching': [];
  /** The system asks to open an address of the application's own protocol (macOS). */
  'open-url': [event: Cancellable, url: string];
  /** The user chose the running application again (macOS). */
  activate: [event: unknown, hasVisibleWindows: boolean];
  'web-contents-created': [event: unknown, page: Page];
  'window-all-closed': [];
  /** Each quit request; a listener may hold it. */
  'before-quit': [event: Cancellable];
  'will-quit': [event: Cancellable];
};

export interface LoginItemSettings {
  openAtLogin?: boolean;
  path?: string;
  args?: string[];
  enabled?: boolean;
}

export interface Application extends Notices<ApplicationEvents> {
  name: string;
  getVersion(): string;
  /** The folder of the installed application. */
  getAppPath(): string;

  whenReady(): Promise<void>;
  /** Asks every listener of `before-quit`, closes the windows and ends the process. */
  quit(): void;
  /** Ends the process at once, without asking. */
  exit(exitCode?: number): void;

  disableHardwareAcceleration(): void;
  setAppUserModelId(id: string): void;
  readonly commandLine: { appendSwitch(name: string, value?: string): void };
  showAboutPanel(): void;

  /** Answers false where the shell can't register it. */
  setAsDefaultProtocolClient(protocol: string, path?: string, args?: string[]): boolean;
  /** Absent where the shell can't start the application at login. */
  setLoginItemSettings?(settings: LoginItemSettings): void;
  getLoginItemSettings?(options?: { path?: string }): {
    wasOpenedAtLogin: boolean;
    launchItems: { path: string; enabled: boolean }[];
  };

  /** The icon in the dock; only macOS has one. */
  readonly dock?: {
    hide(): void;
    /** Also gives the application its menu bar, and takes the focus from its window for a moment. */
    show(): Promise<void>;
    isVisible(): boolean;
  };
}
