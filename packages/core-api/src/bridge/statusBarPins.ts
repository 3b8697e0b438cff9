import type { PinOption } from '../pin-option.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const statusBarPins = area('statusbar', {
  getStatusBarPinOptions: request<[], PinOption[]>('statusbar:pin:get-options'),
  pinStatusBar: request<[providerId: string], void>('pin'),
  unpinStatusBar: request<[providerId: string], void>('unpin'),
});
