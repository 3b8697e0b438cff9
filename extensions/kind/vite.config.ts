/*
 * Configures the extension's build, with patterns for files besides its code.
 */
import { defineExtension } from '@velkor-desktop/api/build';

export default defineExtension(import.meta.dirname, {
  files: ['README.md', 'contour.yaml', '**/*.{png,woff2}'],
});
