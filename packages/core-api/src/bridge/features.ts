import { area } from './area.ts';
import { request } from './operation.ts';

export const features = area('feature-registry', {
  /** The ids of what extensions have declared to provide. */
  getRegisteredFeatures: request<[], string[]>(),
});
