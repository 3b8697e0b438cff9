import type { InputBoxValidation } from '../input-box.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

/** Answers to the input boxes and quick picks that the page was asked to show. */
export const inputQuickPick = area('', {
  /** No value when the user dismissed the box. */
  sendShowInputBoxValue: request<[id: number, value?: string, error?: string], void>('showInputBox:value'),
  sendShowInputBoxValidate: request<[id: number, value: string], InputBoxValidation>('showInputBox:validate'),
  /** No indexes when the user dismissed the pick. */
  sendShowQuickPickValues: request<[id: number, indexes?: number[]], void>('showQuickPick:values'),
  /** The item that is highlighted; -1 when none is. */
  sendShowQuickPickOnSelect: request<[id: number, index: number], unknown>('showQuickPick:onSelect'),
});
