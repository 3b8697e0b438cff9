import type { Configuration } from '@velkor-desktop/core-api/configuration';

/** A setting that lists texts. Whatever else a hand-written settings file has there is left out. */
export function readTextList(configuration: Configuration, key: string): string[] {
  const list = configuration.get<unknown>(key);
  return Array.isArray(list) ? list.filter(entry => typeof entry === 'string') : [];
}
