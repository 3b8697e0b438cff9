import { area } from './area.ts';
import { request } from './operation.ts';

export const cancellation = area('', {
  /** Resolves with an id to hand to long operations, and to `cancelToken`. */
  getCancellableTokenSource: request<[], number>('cancellableTokenSource:create'),
  cancelToken: request<[tokenSourceId: number], void>('cancellableToken:cancel'),
});
