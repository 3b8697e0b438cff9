/*
 * Declares a single request without arguments that resolves with the featured extensions.
 */
import type { FeaturedExtension } from '../featured-extension.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const featuredExtensions = area('featured', {
  getFeaturedExtensions: request<[], FeaturedExtension[]>(),
});
