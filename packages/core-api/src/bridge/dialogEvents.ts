import type { CustomPickRequest } from '../custom-pick.ts';
import type { InputBoxRequest } from '../input-box.ts';
import type { MessageBoxRequest } from '../message-box.ts';
import type { QuickPickRequest } from '../quick-pick.ts';

/** What the page is to ask the user; it answers by the request's id. */
export interface DialogEvents {
  'showMessageBox:open': [MessageBoxRequest];
  'showInputBox:add': [InputBoxRequest];
  'showInputBox:cancel': [id: number];
  'showQuickPick:add': [QuickPickRequest];
  'showQuickPick:cancel': [id: number];
  'showCustomPick:add': [CustomPickRequest];
  'showCustomPick:cancel': [id: number];
}
