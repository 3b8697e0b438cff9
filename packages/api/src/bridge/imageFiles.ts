import type { ImageFilesInfo, ImageFilesystemLayers } from '../image-files.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const imageFiles = area('image-files', {
  getImageFilesProviders: request<[], ImageFilesInfo[]>('getProviders'),
  imageGetFilesystemLayers: request<
    [providerId: string, engineId: string, imageId: string, cancellableTokenId?: number],
    ImageFilesystemLayers | undefined
  >('getFilesystemLayers'),
});
