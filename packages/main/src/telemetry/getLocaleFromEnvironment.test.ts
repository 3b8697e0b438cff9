/*
 * Checks which variable decides the locale and what is cut from it. An empty `LC_ALL` counts as
 * unset, and without any variable the runtime's own locale is expected.
 */
import { expect, test } from 'vitest';
import { getLocaleFromEnvironment } from './getLocaleFromEnvironment.ts';

test.each([
  [{ LANG: 'de_AT.UTF-8' }, 'de-AT'],
  [{ LC_ALL: '', LC_MESSAGES: 'de_AT@euro', LANG: 'en_US.UTF-8' }, 'de-AT'],
  [{ LANGUAGE: 'de:en' }, 'de'],
  [{}, Intl.DateTimeFormat().resolvedOptions().locale],
])('reads from the environment %j the locale %s', (env, locale) => {
  expect(getLocaleFromEnvironment({ env })).toBe(locale);
});
