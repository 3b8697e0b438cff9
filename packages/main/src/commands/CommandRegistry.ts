import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type {
  CommandInfo,
  CommandPaletteEntry,
  SearchOptionConfig,
} from '@velkor-desktop/core-api/command-info';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { inject, injectable } from 'inversify';
import { UsageTracker } from '../host/UsageTracker.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';

/** What a command does. Whoever executes it passes the arguments and answers for their types. */
export type CommandCallback = (...args: never[]) => unknown;

/** Stands in the place of an extension's id for the palette entries of the application's own services. */
const GLOBAL = 'GLOBAL';

/** Runs commands by their ids, and keeps those that the command palette offers. */
@injectable()
export class CommandRegistry {
  readonly #commands = new Map<string, { callback: CommandCallback; receiver: unknown }>();
  readonly #ownPalette: CommandInfo[] = [];
  readonly #palette = new Map([[GLOBAL, this.#ownPalette]]);

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
    @inject(ProductConfiguration) private readonly product: ProductConfiguration,
  ) {}

  registerCommand(commandId: string, callback: CommandCallback, receiver?: unknown): Disposable {
    if (this.#commands.has(commandId)) throw new Error(`command '${commandId}' already exists`);
    this.#commands.set(commandId, { callback, receiver });
    return Disposable.create(() => this.#commands.delete(commandId));
  }

  hasCommand(commandId: string): boolean {
    return this.#commands.has(commandId);
  }

  async executeCommand(commandId: string, ...args: unknown[]): Promise<unknown> {
    const usage: Record<string, unknown> = { commandId };
    try {
      const command = this.#commands.get(commandId);
      if (!command) throw new Error(`Unknown command: ${commandId}`);
      return await Reflect.apply(command.callback, command.receiver, args);
    } catch (error: unknown) {
      usage.error = error;
      throw error;
    } finally {
      this.telemetry.track('executeCommand', usage);
    }
  }

  /** Offers commands of the application's own services in the palette. */
  registerCommandPalette(...commands: CommandInfo[]): Disposable {
    this.#ownPalette.push(...commands);
    return this.#announced(() => {
      for (const command of commands) this.#ownPalette.splice(this.#ownPalette.indexOf(command), 1);
    });
  }

  /** Offers what an extension contributes, in place of what it contributed before. */
  registerCommandsFromExtension(extensionId: string, commands: CommandInfo[]): Disposable {
    this.#palette.set(extensionId, commands);
    return this.#announced(() => this.#palette.delete(extensionId));
  }

  /** The first palette entry of the command, whether or not the command can be executed yet. */
  getContributedCommand(commandId: string): CommandInfo | undefined {
    return this.#contributed().find(({ command }) => command === commandId);
  }

  getCommandPaletteCommands(): CommandPaletteEntry[] {
    const entries = this.#contributed().flatMap(({ command, category, title, enablement }) =>
      command
        ? [{ id: command, title: category && title ? `${category}: ${title}` : title, enablement }]
        : [],
    );
    return entries.sort(byTitle);
  }

  getCommandPaletteSearchOptions(): readonly SearchOptionConfig[] {
    return this.product.commandPalette.searchOptions;
  }

  #contributed(): CommandInfo[] {
    return [...this.#palette.values()].flat();
  }

  #announced(remove: () => void): Disposable {
    this.apiSender.send('commands-added');
    return Disposable.create(() => {
      remove();
      this.apiSender.send('commands-removed');
    });
  }
}

const collator = new Intl.Collator();

function byTitle(a: CommandPaletteEntry, b: CommandPaletteEntry): number {
  // Entries without a title go last: equal to all others, they would leave those unsorted.
  if (!a.title || !b.title) return Number(!a.title) - Number(!b.title);
  return collator.compare(a.title, b.title);
}
