/** An accelerator, such as `Shift+CommandOrControl+Z`, as the system's menus show it. */
export function shortcutText(accelerator = '', isMac: boolean): string {
  const names: Record<string, string> = isMac
    ? { CommandOrControl: '⌘', Shift: '⇧', Plus: '+' }
    : { CommandOrControl: 'Ctrl', Plus: '+' };
  const parts = accelerator.split('+').map(part => names[part] ?? part);
  return parts.join(isMac ? '' : '+');
}
