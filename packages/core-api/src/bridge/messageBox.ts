import type { MessageBoxAnswer, MessageBoxOptions } from '../message-box.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const messageBox = area('', {
  /** Resolves once the user has answered. */
  showMessageBox: request<[options: MessageBoxOptions], MessageBoxAnswer>(),
  sendShowMessageBoxOnSelect: request<[id: number, buttonIndex?: number, dropdownIndex?: number], void>(
    'showMessageBox:onSelect',
  ),
});
