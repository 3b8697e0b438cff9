/*
 * Splits an accelerator into modifiers and one key, in the form that `watchPage` compares with key
 * events.
 */
import type { Shortcut } from './watchPage.ts';

const KEYS: Record<string, string> = { plus: '+', space: ' ', return: 'enter', esc: 'escape' };
const PLACES: Record<string, string> = {
  numadd: 'NumpadAdd',
  numsub: 'NumpadSubtract',
  nummult: 'NumpadMultiply',
  numdiv: 'NumpadDivide',
  numdec: 'NumpadDecimal',
};

/** An accelerator, such as `CommandOrControl+Plus`, as a key event shows it. */
export function shortcutOf(id: string, accelerator: string, isMac: boolean): Shortcut {
  // The last part is the key. As plus separates the parts, the key itself must be written `Plus`.
  const parts = accelerator.toLowerCase().split('+');
  const key = parts.pop() ?? '';
  const has = (...names: string[]) => parts.some(part => names.includes(part));
  const isCommandOrControl = has('commandorcontrol', 'cmdorctrl');
  // Keys of the number pad are told by place, since their characters also occur elsewhere: `num5`
  // becomes the code `Numpad5`.
  const numpad = PLACES[key] ?? (/^num\d$/.test(key) ? `Numpad${key.slice(3)}` : undefined);
  return {
    id,
    ctrl: has('control', 'ctrl') || (isCommandOrControl && !isMac),
    meta: has('command', 'cmd', 'meta', 'super') || (isCommandOrControl && isMac),
    shift: has('shift'),
    alt: has('alt', 'option'),
    ...(numpad ? { code: numpad } : { key: KEYS[key] ?? key }),
  };
}
