import {
  CONFIGURATION_DEFAULT_SCOPE,
  type ConfigurationScopeName,
} from '@velkor-desktop/core-api/configuration';

type RecordScope = ConfigurationScopeName | readonly ConfigurationScopeName[] | undefined;

/** Whether a setting is offered in a scope: its own may be one or several. */
export function scopeIncludes(wanted: ConfigurationScopeName, scope: RecordScope): boolean {
  return typeof scope === 'string' ? scope === wanted : (scope?.includes(wanted) ?? false);
}

export function hasDefaultScope(scope: RecordScope): boolean {
  return scopeIncludes(CONFIGURATION_DEFAULT_SCOPE, scope);
}
