/*
 * Tells whether a value fits the declared type of a setting; for a list of types one match is
 * enough, and without a type everything fits.
 */
import type { IConfigurationPropertySchema } from '@velkor-desktop/core-api/configuration';

type DeclaredType = Extract<IConfigurationPropertySchema['type'], string>;

/** Whether a setting that declares the type, or one of several, can have the value. */
export function isOfType(type: IConfigurationPropertySchema['type'], value: unknown): boolean {
  return type === undefined || [type].flat().some(allowed => isOfOneType(allowed, value));
}

function isOfOneType(type: DeclaredType, value: unknown): boolean {
  switch (type) {
    case 'markdown':
      return typeof value === 'string';
    case 'integer':
      return Number.isInteger(value);
    case 'null':
      return value === null;
    case 'array':
      return Array.isArray(value);
    case 'object':
      return typeof value === 'object' && value !== null && !Array.isArray(value);
    // These names are the ones that `typeof` itself gives, so they can be compared directly.
    default:
      return typeof value === type;
  }
}
