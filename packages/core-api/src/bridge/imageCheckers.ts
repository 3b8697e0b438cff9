/*
 * Declares requests that list the image checkers and run one of them on an image. A check can
 * resolve with undefined, so callers must handle a missing result.
 */
import type { ImageCheckerInfo, ImageChecks } from '../image-checks.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const imageCheckers = area('image-checker', {
  getImageCheckerProviders: request<[], ImageCheckerInfo[]>('getProviders'),
  imageCheck: request<
    [checkerId: string, engineId: string, imageId: string, cancellableTokenId?: number],
    ImageChecks | undefined
  >('check'),
});
