import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { MenuContribution } from '@velkor-desktop/core-api/menu';
import { inject, injectable } from 'inversify';
import { CommandRegistry } from '../commands/CommandRegistry.ts';

/** The contributed entries by menu: those of `MenuContext`, or any other. */
type MenuContributions = Readonly<Record<string, readonly MenuContribution[]>>;

/** Keeps the entries that extensions add to the page's menus, one for each command of a menu. */
@injectable()
export class MenuRegistry {
  /** By menu, then by command: the latest entry is the one that the menu has. */
  readonly #menus = new Map<string, Map<string, MenuContribution[]>>();

  constructor(@inject(CommandRegistry) private readonly commandRegistry: CommandRegistry) {}

  registerMenus(menus: MenuContributions): Disposable {
    for (const [menu, entries] of Object.entries(menus)) {
      for (const entry of entries) this.registerMenu(menu, entry);
    }
    return Disposable.create(() => this.unregisterMenus(menus));
  }

  registerMenu(menu: string, entry: MenuContribution): void {
    const entries = this.#menus.get(menu) ?? new Map<string, MenuContribution[]>();
    this.#menus.set(menu, entries);
    const sameCommand = entries.get(entry.command) ?? [];
    entries.set(entry.command, sameCommand);
    sameCommand.push(entry);
  }

  unregisterMenus(menus: MenuContributions): void {
    for (const [menu, entries] of Object.entries(menus)) {
      for (const entry of entries) this.unregisterMenu(menu, entry);
    }
  }

  /** Takes the entries along that have replaced it. What it had replaced itself comes back. */
  unregisterMenu(menu: string, entry: MenuContribution): void {
    const sameCommand = this.#menus.get(menu)?.get(entry.command) ?? [];
    const index = sameCommand.indexOf(entry);
    if (index >= 0) sameCommand.splice(index);
  }

  /** The menu's entries whose command can be executed at present. */
  getContributedMenus(menu: string): MenuContribution[] {
    const entries = this.#menus.get(menu)?.values() ?? [];
    return [...entries]
      .flatMap(sameCommand => sameCommand.slice(-1))
      .filter(({ command }) => this.commandRegistry.hasCommand(command))
      .map(entry => {
        const command = this.commandRegistry.getContributedCommand(entry.command);
        const title = entry.title || command?.title || entry.command;
        return { ...entry, title, icon: command?.icon ?? entry.icon };
      });
  }
}
