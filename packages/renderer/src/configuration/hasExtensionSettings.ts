/*
 * Answers by running the preferences' own listing for one extension, so settings that are hidden,
 * out of scope or ruled out by `when` don't count.
 */
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import { listSettingsGroups } from './listSettingsGroups.ts';

/** Whether the preferences have anything to show of the extension. */
export function hasExtensionSettings(
  settings: readonly IConfigurationPropertyRecordedSchema[],
  extensionId: string,
  context: ContextValues,
): boolean {
  // A group exists only if it has a setting to show.
  return (
    listSettingsGroups(settings, { key: `preferences.${extensionId}`, searchValue: '', context }).length > 0
  );
}
