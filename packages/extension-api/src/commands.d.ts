import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';

export type { MenuItems } from '@velkor-desktop/core-api/menu-items';

/** Runs commands, the extension's own and all others. */
export interface CommandsNamespace {
  /**
   * Fails when there is a command of this id. What the command of a menu entry receives, `MenuItems` tells:
   * `(container: MenuItems['dashboard/container']) => …`.
   */
  registerCommand(command: string, callback: (...args: never[]) => unknown, receiver?: unknown): Disposable;
  /** Resolves with what the command answers. */
  executeCommand<Result = unknown>(command: string, ...args: unknown[]): Promise<Result>;
}
