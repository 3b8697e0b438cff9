import type { ImageFilesystemLayer } from '@velkor-desktop/core-api/image-files';
import { ImageUtils } from '../ImageUtils.ts';

const imageUtils = new ImageUtils();

/** How many files a layer adds, modifies and removes; nothing when it does none of that. */
export function describeChanges(layer: ImageFilesystemLayer): string {
  const changes = [
    { done: 'added', count: layer.addedCount, size: layer.addedSize },
    { done: 'modified', count: layer.modifiedCount, size: layer.modifiedSize },
    { done: 'removed', count: layer.removedCount, size: layer.removedSize },
  ];
  const parts = changes
    .filter(({ count }) => count !== 0)
    .map(
      ({ done, count, size }) => `${count} ${done} (${size < 0 ? '' : '+'}${imageUtils.getHumanSize(size)})`,
    );
  return parts.length > 0 ? `files: ${parts.join(' • ')}` : '';
}
