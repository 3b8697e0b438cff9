/*
 * Tells whether a setting's scope, single or a list, includes the default one; `undefined`
 * doesn't.
 */
import { CONFIGURATION_DEFAULT_SCOPE } from '@velkor-desktop/core-api/configuration';
import { scopeIncludes } from './scopeIncludes.ts';

export function hasDefaultScope(scope: Parameters<typeof scopeIncludes>[1]): boolean {
  return scopeIncludes(CONFIGURATION_DEFAULT_SCOPE, scope);
}
