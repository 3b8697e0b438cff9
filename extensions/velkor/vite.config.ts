/*
 * Configures the extension's build from this folder, naming files by pattern.
 */
import { defineExtension } from '@velkor-desktop/api/build';

export default defineExtension(import.meta.dirname, {
  files: ['README.md', '**/*.{png,svg,woff2}', 'assets/*'],
});
