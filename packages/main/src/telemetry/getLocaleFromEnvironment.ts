import type { Host } from '../host/Host.ts';

/** The user's language and, after a hyphen, country: `de-AT`. */
export function getLocaleFromEnvironment({ env }: Pick<Host, 'env'>): string {
  const locale = env.LC_ALL || env.LC_MESSAGES || env.LANG || env.LANGUAGE;
  if (!locale) return Intl.DateTimeFormat().resolvedOptions().locale;
  // Without the encoding, further languages and variants: `de_AT.UTF-8`, `de:en`, `de_AT@euro`.
  return locale.replace(/[.:@].*/, '').replace('_', '-');
}
