import type { ImageFilesInfo } from '../image-files.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

type Image = [providerId: string, engineId: string, imageId: string, cancellableTokenId?: number];

export const imageFiles = area('image-files', {
  getImageFilesProviders: request<[], ImageFilesInfo[]>('getProviders'),
  /** The layers as `packLayers` makes them: unpacked, they would take long on their way. */
  imageGetFilesystemLayers: request<Image, string | undefined>('getFilesystemLayers'),
});
