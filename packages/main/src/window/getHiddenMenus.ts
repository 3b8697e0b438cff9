import type { MenuItem, Menus } from '@velkor-desktop/shell/Menus';

/**
 * The menus of the application menu that the user can't see, since the shell has no menu bar. Editing isn't among them: it
 * needs the place where the user edits, and each such place offers it.
 */
export function getHiddenMenus(menus: Menus): MenuItem[] {
  if (!menus.choose) return [];
  const items = menus.getApplicationMenu()?.items ?? [];
  return items.filter(({ role }) => role?.toLowerCase() !== 'editmenu');
}
