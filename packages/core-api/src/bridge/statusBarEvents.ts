import type { PinOption } from '../pin-option.ts';

export interface StatusBarEvents {
  'status-bar-updated': [];
  'statusbar:pin:update': [options: PinOption[]];
  'statusbar:toggle-pin-menu': [];
}
