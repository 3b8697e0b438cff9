/*
 * Keeps settings in one map, under keys made of an owner and a dotted name. The configuration
 * objects it hands out hold no values: they read and write that map, so older ones see later
 * changes.
 */
import type { Configuration, ConfigurationScope } from '@velkor-desktop/api';

/** Settings in memory. */
export class FakeConfiguration {
  readonly #values = new Map<string, unknown>();

  constructor(userValues: Record<string, unknown>) {
    for (const [key, value] of Object.entries(userValues)) this.set(key, value);
  }

  /** Changes the user's value of a dotted key. */
  set(key: string, value: unknown, scope?: ConfigurationScope): void {
    // Undefined removes the entry, so reads give the fallback again. Other values are copied, so
    // changing the caller's object later doesn't alter the setting.
    if (value === undefined) this.#values.delete(storageKey(key, scope));
    else this.#values.set(storageKey(key, scope), structuredClone(value));
  }

  getConfiguration(section?: string, scope?: ConfigurationScope): Configuration {
    // Missing parts drop out: docker and config give docker.config, docker alone gives docker.
    const fullKey = (key?: string): string => [section, key].filter(Boolean).join('.');
    const values = this.#values;
    function get<T>(key?: string): T | undefined;
    function get<T>(key: string | undefined, fallback: T): T;
    function get(key?: string, fallback?: unknown): unknown {
      const value = values.get(storageKey(fullKey(key), scope));
      // Stored null, false or 0 is returned, not the fallback.
      return value === undefined ? fallback : structuredClone(value);
    }
    return {
      get,
      has: key => values.has(storageKey(fullKey(key), scope)),
      update: async (key, value) => this.set(fullKey(key), value, scope),
    };
  }
}

/** Connections have values of their own; all else is the user's. */
function storageKey(key: string, scope?: ConfigurationScope): string {
  const owner = typeof scope === 'object' ? JSON.stringify([scope.name, scope.endpoint]) : 'user';
  return `${owner} ${key}`;
}
