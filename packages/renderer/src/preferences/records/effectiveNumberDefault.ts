import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';

/** The default of a number setting, or the maximum where that is lower or the only one given. */
export function effectiveNumberDefault({
  default: value,
  maximum,
}: Pick<IConfigurationPropertyRecordedSchema, 'default' | 'maximum'>): unknown {
  const isLimited = typeof maximum === 'number' && maximum !== 0;
  return isLimited && !(typeof value === 'number' && value < maximum) ? maximum : value;
}
