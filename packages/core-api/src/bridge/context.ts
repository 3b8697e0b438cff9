import { area } from './area.ts';
import { request } from './operation.ts';

export const context = area('context', {
  /** Every value that when-clauses can ask for. */
  contextCollectAllValues: request<[], Record<string, unknown>>('collectAllValues'),

  // The page doesn't call these two, and nothing answers them.
  listContexts: request<[], unknown, [], never>(),
  getContext: request<[name: string], unknown, [name: string], never>(),
});
