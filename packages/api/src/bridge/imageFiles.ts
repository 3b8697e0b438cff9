/*
 * Declares the requests for the files of images. Layers travel as one packed text, which `read`
 * turns back into trees that share their equal nodes.
 */
import type { ImageFilesInfo, ImageFilesystemLayers } from '../image-files.ts';
import { unpackLayers } from '../images/packLayers.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

type Image = [providerId: string, engineId: string, imageId: string, cancellableTokenId?: number];

export const imageFiles = area('image-files', {
  getImageFilesProviders: request<[], ImageFilesInfo[]>('getProviders'),
  imageGetFilesystemLayers: request<Image, ImageFilesystemLayers | undefined, Image, string | undefined>({
    name: 'getFilesystemLayers',
    // Undefined is passed on as it is, since `unpackLayers` would fail to parse it.
    read: packed => (packed === undefined ? undefined : unpackLayers(packed)),
  }),
});
