import { area } from './area.ts';
import { request } from './operation.ts';

/** Answers to the custom picks that the page was asked to show. */
export const customPick = area('customPick', {
  sendCustomPickItemsOnConfirmation: request<[id: number, indexes: number[]], void>('values'),
  closeCustomPick: request<[id: number], void>('close'),
});
