/*
 * Gathers an analyzed extension, its manifest, its status and the update setting into one flat
 * object for display. Without a status the extension counts as stopped and has no error.
 */
import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';
import type { AnalyzedExtension } from './AnalyzedExtension.ts';
import type { ExtensionRunner } from './ExtensionRunner.ts';

/** What the page shows of an extension. */
export function toExtensionInfo(
  extension: AnalyzedExtension,
  status: ReturnType<ExtensionRunner['stateOf']>,
  autoUpdateDisabled: boolean,
): ExtensionInfo {
  const { id, manifest, path, folder, removable, devMode, bundled, overrides, readme, descriptor } =
    extension;
  const { name, displayName, description, version, publisher, repository, homepage } = manifest;
  return {
    id,
    name,
    displayName,
    description,
    version,
    publisher,
    state: status?.state ?? 'stopped',
    error: status?.error === undefined ? undefined : describeError(status.error),
    path,
    removable,
    devMode,
    bundled,
    overrides,
    update: folder.update,
    autoUpdateDisabled,
    readme,
    icon: descriptor.icon,
    repository,
    homepage,
  };
}

/**
 * Keeps only the message and stack of an error. Any value can be thrown in JavaScript, so whatever
 * else arrives is turned into text: `'timeout'` gives `{ message: 'timeout' }`, without a stack.
 */
function describeError(error: unknown): ExtensionInfo['error'] {
  return error instanceof Error ? { message: error.message, stack: error.stack } : { message: String(error) };
}
