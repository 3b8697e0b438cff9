/*
 * Declares two requests without arguments; a refresh returns nothing, so the items must be fetched
 * separately afterwards.
 */
import type { DocumentationInfo } from '../documentation-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const documentation = area('documentation', {
  getDocumentationItems: request<[], readonly DocumentationInfo[]>('getItems'),
  refreshDocumentationItems: request<[], void>('refresh'),
});
