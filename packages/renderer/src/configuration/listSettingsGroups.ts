import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import { evaluateWhen } from '../context/evaluateWhen.ts';
import { byText } from '../text/byText.ts';
import { hasDefaultScope } from './hasDefaultScope.ts';

type Setting = IConfigurationPropertyRecordedSchema;

interface SettingsFilter {
  /** Of a section, or of one group in it. */
  key: string;
  searchValue: string;
  context: ContextValues;
}

/** The settings to show, each group under the title that it was registered with. */
export function listSettingsGroups(
  settings: readonly Setting[],
  { key, searchValue, context }: SettingsFilter,
): { id: string; title: string; settings: Setting[] }[] {
  const term = searchValue.toLowerCase();
  const shown = settings.filter(
    setting =>
      // Whole segments: the settings of an extension aren't those of another whose name goes on.
      `${setting.parentId}.`.startsWith(`${key}.`) &&
      hasDefaultScope(setting.scope) &&
      !setting.hidden &&
      evaluateWhen(setting.when, context) &&
      textsOf(setting).some(text => text?.toLowerCase().includes(term)),
  );
  return [...Map.groupBy(shown, ({ parentId }) => parentId)]
    .map(([id, members]) => ({ id, title: members[0]?.title ?? id, settings: members }))
    .sort(byText(({ id }) => id));
}

function textsOf({
  title,
  id,
  displayName,
  description,
  markdownDescription,
}: Setting): (string | undefined)[] {
  return [title, id, displayName, description, markdownDescription];
}
