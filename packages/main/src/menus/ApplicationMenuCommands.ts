/*
 * Turns the entries of the hidden menus into commands and lists them in the palette. init reads
 * the menu once, so entries added later are not picked up.
 */
import type { MenuItem } from '@velkor-desktop/shell/Menus';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { ShellType } from '../host/ShellType.ts';
import { getHiddenMenus } from '../window/getHiddenMenus.ts';

/** Offers the application menu's entries in the command palette, where no menu bar shows them. */
@injectable()
export class ApplicationMenuCommands {
  constructor(
    @inject(ShellType) private readonly shell: Pick<Shell, 'menus'>,
    @inject(CommandRegistry)
    private readonly commandRegistry: Pick<CommandRegistry, 'registerCommand' | 'registerCommandPalette'>,
  ) {}

  /** For the menu as it is now. */
  init(): void {
    const { menus } = this.shell;
    const commands = getHiddenMenus(menus).flatMap(({ label: category, submenu }) =>
      (submenu?.items ?? []).filter(isCommand).map(item => {
        // Zoom In in the View menu becomes menu.view.zoom-in, so changing a label changes the
        // command's id.
        const command = `menu.${category}.${item.label}`.toLowerCase().replaceAll(' ', '-');
        this.commandRegistry.registerCommand(command, () => menus.choose?.(item));
        return { command, category, title: item.label };
      }),
    );
    // Registers all palette entries in one call, and none when no menu is hidden.
    if (commands.length > 0) this.commandRegistry.registerCommandPalette(...commands);
  }
}

/**
 * Leaves out separators, submenus and other special types, as well as hidden entries.
 */
function isCommand({ visible, type }: MenuItem): boolean {
  return visible && type === 'normal';
}
