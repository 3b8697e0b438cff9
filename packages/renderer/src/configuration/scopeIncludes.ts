import type { ConfigurationScopeName } from '@velkor-desktop/core-api/configuration';

/** Whether a setting is offered in a scope: its own may be one or several. */
export function scopeIncludes(
  wanted: ConfigurationScopeName,
  scope: ConfigurationScopeName | readonly ConfigurationScopeName[] | undefined,
): boolean {
  return typeof scope === 'string' ? scope === wanted : (scope?.includes(wanted) ?? false);
}
