import type { SimpleContainerInfo } from '../container-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

// What the page of a Docker Desktop extension can ask. It names itself by its extension's id.

export interface CommandResult {
  cmd: string;
  stdout: string;
  stderr: string;
  code: number;
}

/** What runs a command; the host itself when there is none. */
export type CommandLauncher = 'velkor' | 'VM_SERVICE' | undefined;

export interface CommandOptions {
  /** Added to the program's environment. */
  env?: Record<string, string>;
  cwd?: string;
}

export const dockerPluginAdapter = area('docker-plugin-adapter', {
  exec: request<
    [
      extensionId: string,
      launcher: CommandLauncher,
      command: string,
      args: string[],
      options?: CommandOptions,
    ],
    CommandResult
  >(),
  /** Ends a command that was started with `COMMAND_STREAM`. */
  execAbort: request<[streamId: string], void>(),
});

/** A message with the extension's id, the launcher, the command, a new id for its output, options, and the arguments. */
export const COMMAND_STREAM = 'docker-plugin-adapter:execWithOptions';
/** What the page hears of such a command: the stream's id, and a text, the exit code or what failed. */
export const COMMAND_STREAM_REPLIES = {
  stdout: `${COMMAND_STREAM}-callback-stdout`,
  stderr: `${COMMAND_STREAM}-callback-stderr`,
  close: `${COMMAND_STREAM}-callback-close`,
  error: `${COMMAND_STREAM}-callback-error`,
} as const;

export interface BackendRequest {
  /** The path and query. */
  url: string;
  method: string;
  headers?: Record<string, string>;
  data?: unknown;
}

export interface OpenDialogResult {
  canceled: boolean;
  filePaths: string[];
}

export const dockerDesktopAdapter = area('docker-desktop-adapter', {
  desktopUIToast: request<[type: 'success' | 'warning' | 'error', message: string], void>(),
  desktopUIshowOpenDialog: request<[options?: object], OpenDialogResult>(),
  /** Answers the body, as the value that it stands for where it is JSON. */
  extensionVMServiceRequest: request<[extensionId: string, request: BackendRequest], unknown>(),
});

export interface ContainerListOptions {
  /** Those that don't run, too. */
  all?: boolean;
  /** Only so many, the newest ones, whether they run or not. */
  limit?: number;
  /** Measures their files. */
  size?: boolean;
  filters?: string | Record<string, string[]>;
}

export const simpleContainers = area('container-provider-registry', {
  listSimpleContainers: request<[options?: ContainerListOptions], SimpleContainerInfo[]>(),
});
