import type { ViewInfo } from '../view.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const views = area('viewRegistry', {
  listViewsContributions: request<[], ViewInfo[]>(),
  fetchExtensionViewsContributions: request<[extensionId: string], ViewInfo[]>('fetchViewsContributions'),
});
