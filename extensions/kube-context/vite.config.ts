/*
 * Hands this folder to the build settings that the API package has for extensions.
 */
import { defineExtension } from '@velkor-desktop/api/build';

export default defineExtension(import.meta.dirname);
