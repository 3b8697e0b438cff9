/*
 * Answers the page's command requests from the registry, with a handler of its own for one of
 * them.
 */
import { commands } from '@velkor-desktop/core-api/bridge/commands';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { CommandRegistry } from './CommandRegistry.ts';

export function handleCommandRequests(requests: PageRequests, commandRegistry: CommandRegistry): void {
  requests.answer(commands, commandRegistry, {
    // Awaits the command but drops its result, so failures still reject.
    executeStatusBarEntryCommand: async (commandId: string, commandArgs?: unknown) => {
      await commandRegistry.executeCommand(commandId, commandArgs);
    },
  });
}
