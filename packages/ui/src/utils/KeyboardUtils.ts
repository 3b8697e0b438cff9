/** Checks values of the `aria-keyshortcuts` attribute, such as "Control+K Meta+K F5". */
export class KeyboardUtils {
  /**
   * Compared without regard to case, see `isModifier`.
   */
  static readonly VALID_MODIFIERS: readonly string[] = ['Control', 'Meta', 'Shift', 'Alt', 'AltGraph'];

  isValidAriaKeyShortcuts(value?: string): boolean {
    return Boolean(value) && split(value ?? '').every(shortcut => this.isValidShortcut(shortcut));
  }

  /** Keeps the valid shortcuts, and logs the whole value when one had to go. */
  sanitizeAriaKeyShortcuts(value?: string): string | undefined {
    if (!value) return undefined;
    const shortcuts = split(value);
    const valid = shortcuts.filter(shortcut => this.isValidShortcut(shortcut));
    if (valid.length < shortcuts.length) console.error('Invalid keyboard shortcuts', value);
    // With nothing left, `undefined` is returned in place of an empty text.
    return valid.join(' ') || undefined;
  }

  isValidShortcut(shortcut: string): boolean {
    const modifiers = shortcut.split('+');
    // The last part is the key: "Shift+Alt+Delete" leaves Shift and Alt as modifiers. A trailing
    // plus leaves an empty key, which is refused.
    const key = modifiers.pop() ?? '';
    // Without a modifier, function keys alone are valid.
    if (modifiers.length === 0) return this.isValidFunctionKey(key);
    return key !== '' && modifiers.every(isModifier) && this.isValidModifiedShortcutKey(key);
  }

  isValidFunctionKey(key: string): boolean {
    // F1 to F19, with no leading zero.
    return /^f(?:[1-9]|1[0-9])$/i.test(key);
  }

  isValidModifiedShortcutKey(key: string): boolean {
    // Beside a modifier, other keys pass by whatever name; just F with a number has to be in
    // range.
    return !/^f[0-9]+$/i.test(key) || this.isValidFunctionKey(key);
  }
}

/**
 * A blank value gives one empty shortcut, not none, and so counts as invalid.
 */
function split(value: string): string[] {
  return value.trim().split(/\s+/);
}

function isModifier(name: string): boolean {
  return KeyboardUtils.VALID_MODIFIERS.some(modifier => modifier.toLowerCase() === name.toLowerCase());
}
