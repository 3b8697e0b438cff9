import {
  CONFIGURATION_DEFAULT_SCOPE,
  type IConfigurationPropertyRecordedSchema,
} from '@velkor-desktop/core-api/configuration';

export interface SettingsSection {
  /** What the ids of its groups begin with. */
  key: string;
  groups: { id: string; title: string }[];
}

/** The groups of settings that the preferences show, by section; the sections in the order of their registration. */
export function listSettingsSections(
  records: readonly IConfigurationPropertyRecordedSchema[],
): SettingsSection[] {
  const shown = records.filter(({ scope, hidden }) => scope === CONFIGURATION_DEFAULT_SCOPE && !hidden);
  const groups = new Map(shown.map(({ parentId: id, title }) => [id, { id, title }]));
  const sections = Map.groupBy(groups.values(), ({ id }) => id.split('.', 1)[0] ?? id);
  return [...sections].map(([key, members]) => ({
    key,
    groups: members.toSorted((a, b) => a.title.localeCompare(b.title)),
  }));
}
