import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { MenuContribution } from '@velkor-desktop/core-api/menu';
import { inject, injectable } from 'inversify';
import { CommandRegistry } from '../commands/CommandRegistry.ts';

/** The contributed entries by menu: those of `MenuContext`, or any other. */
type MenuContributions = Readonly<Record<string, readonly MenuContribution[]>>;

/** Keeps the entries that extensions add to the page's menus, one for each command of a menu. */
@injectable()
export class MenuRegistry {
  readonly #menus = new Map<string, Map<string, MenuContribution>>();

  constructor(@inject(CommandRegistry) private readonly commandRegistry: CommandRegistry) {}

  registerMenus(menus: MenuContributions): Disposable {
    for (const [menu, entries] of Object.entries(menus)) {
      for (const entry of entries) this.registerMenu(menu, entry);
    }
    return Disposable.create(() => this.unregisterMenus(menus));
  }

  registerMenu(menu: string, entry: MenuContribution): void {
    const entries = this.#menus.get(menu) ?? new Map<string, MenuContribution>();
    this.#menus.set(menu, entries);
    const command = this.commandRegistry.getContributedCommand(entry.command);
    entries.set(entry.command, {
      ...entry,
      title: entry.title || command?.title || entry.command,
      icon: command?.icon ?? entry.icon,
    });
  }

  unregisterMenus(menus: MenuContributions): void {
    for (const [menu, entries] of Object.entries(menus)) {
      for (const entry of entries) this.unregisterMenu(menu, entry);
    }
  }

  unregisterMenu(menu: string, { command }: MenuContribution): void {
    this.#menus.get(menu)?.delete(command);
  }

  /** The menu's entries whose command can be executed at present. */
  getContributedMenus(menu: string): MenuContribution[] {
    const entries = this.#menus.get(menu)?.values() ?? [];
    return [...entries].filter(({ command }) => this.commandRegistry.hasCommand(command));
  }
}
