import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import { hasDefaultScope } from '../configuration/hasDefaultScope.ts';
import { listSettingsGroups } from '../configuration/listSettingsGroups.ts';
import { byText } from '../text/byText.ts';

export interface SettingsSection {
  /** What the ids of its groups begin with. */
  key: string;
  groups: { id: string; title: string }[];
}

/** The groups of settings that the preferences show, by section; the sections in the order of their registration. */
export function listSettingsSections(
  settings: readonly IConfigurationPropertyRecordedSchema[],
  context: ContextValues,
): SettingsSection[] {
  const shown = settings.filter(({ scope, hidden }) => hasDefaultScope(scope) && !hidden);
  const keys = new Set(shown.map(({ parentId }) => parentId.split('.', 1)[0] ?? parentId));
  return [...keys].map(key => ({
    key,
    groups: listSettingsGroups(settings, { key, searchValue: '', context }).toSorted(
      byText(({ title }) => title),
    ),
  }));
}
