/*
 * Declares the requests that run commands and that fill the command palette. The two that run
 * commands name full channels, whose colon keeps the prefix off; the others get `commands:` before
 * their own name.
 */
import type { CommandPaletteEntry, SearchOptionConfig } from '../command-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const commands = area('commands', {
  executeCommand: request<[commandId: string, ...args: unknown[]], unknown>(
    'command-registry:executeCommand',
  ),
  /** The arguments value is the command's one argument. */
  executeStatusBarEntryCommand: request<[commandId: string, commandArgs?: unknown], void>(
    'status-bar:executeStatusBarEntryCommand',
  ),
  getCommandPaletteCommands: request<[], CommandPaletteEntry[]>(),
  getCommandPaletteSearchOptions: request<[], readonly SearchOptionConfig[]>(),
});
