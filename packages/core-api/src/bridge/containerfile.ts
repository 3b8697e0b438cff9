import type { ContainerfileInfo } from '../containerfile-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

/**
 * The page's longer function name goes over the channel `containerfile:getInfo`.
 */
export const containerfile = area('containerfile', {
  containerfileGetInfo: request<[path: string], ContainerfileInfo>('getInfo'),
});
