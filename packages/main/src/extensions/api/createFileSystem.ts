/*
 * Lets an extension watch paths. The watcher goes through extension.own, which ties it to the
 * extension's life and hands it back to the caller.
 */
import type { FileSystemNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createFileSystem(
  extension: AnalyzedExtension,
  { fileSystemMonitoring }: Pick<ApiServices, 'fileSystemMonitoring'>,
): FileSystemNamespace {
  return {
    createFileSystemWatcher: path => extension.own(fileSystemMonitoring.createFileSystemWatcher(path)),
  };
}
