import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { capitalizeFirst } from '../../text/capitalizeFirst.ts';

/** What a setting is called: by itself, or else by the last word of its key, `full` by the whole key. */
export function getSettingTitle(
  { displayName, id = '' }: Pick<IConfigurationPropertyRecordedSchema, 'displayName' | 'id'>,
  form: 'short' | 'full' = 'short',
): string {
  if (displayName) return displayName;
  const segments = id.split('.');
  const words = form === 'full' ? segments.join(' ') : (segments.at(-1) ?? '');
  return capitalizeFirst(words.replace(/(?<=\S)(?=[A-Z])/g, ' '));
}
