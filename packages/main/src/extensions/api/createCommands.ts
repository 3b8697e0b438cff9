/*
 * Passes commands to the shared registry and ties those an extension registers to its lifetime.
 */
import type { CommandsNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createCommands(
  extension: AnalyzedExtension,
  { commandRegistry }: Pick<ApiServices, 'commandRegistry'>,
): CommandsNamespace {
  // Callers choose Result themselves; nothing checks at run time that the command returns it.
  function executeCommand<Result>(command: string, ...args: unknown[]): Promise<Result>;
  function executeCommand(command: string, ...args: unknown[]): Promise<unknown> {
    return commandRegistry.executeCommand(command, ...args);
  }
  return {
    registerCommand: (...registration) => extension.own(commandRegistry.registerCommand(...registration)),
    executeCommand,
  };
}
