import { isDeepStrictEqual } from 'node:util';
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import {
  CONFIGURATION_DEFAULT_SCOPE,
  type Configuration,
  type ConfigurationScope,
} from '@velkor-desktop/core-api/configuration';
import { type ConfigurationValues, isUserScope } from './ConfigurationValues.ts';
import { LockedKeysView } from './LockedKeysView.ts';

/** One section's settings. What it gives is the caller's own: changing a list that was read changes no setting. */
export class ConfigurationImpl implements Configuration {
  readonly #lockedKeys: LockedKeysView;

  constructor(
    private readonly apiSender: ApiSender,
    private readonly onUpdated: (key: string, scope: ConfigurationScope) => void,
    private readonly values: ConfigurationValues,
    private readonly section = '',
    private readonly scope: ConfigurationScope = CONFIGURATION_DEFAULT_SCOPE,
  ) {
    this.#lockedKeys = new LockedKeysView(values);
  }

  get<T>(key?: string): T | undefined;
  get<T>(key: string | undefined, fallback: T): T;
  get(key?: string, fallback?: unknown): unknown {
    const localKey = this.#localKey(key);
    const locked = this.scope === CONFIGURATION_DEFAULT_SCOPE ? this.#lockedKeys.get(localKey) : undefined;
    const value = locked === undefined ? this.values.read(this.scope, localKey) : locked;
    return value === undefined ? fallback : structuredClone(value);
  }

  has(key: string): boolean {
    return this.values.has(this.scope, this.#localKey(key));
  }

  async update(key: string, value?: unknown): Promise<void> {
    const localKey = this.#localKey(key);
    const values = this.values.of(this.scope);
    if (value !== undefined) {
      const stored = toJsonValue(localKey, value);
      // Whoever writes back what they have read doesn't make the administrator's value the user's own.
      if (isUserScope(this.scope) && isDeepStrictEqual(stored, this.#lockedKeys.get(localKey))) return;
      values.set(localKey, stored);
      this.apiSender.send('configuration-changed', { key: localKey, value: stored });
    } else if (values.delete(localKey)) {
      this.apiSender.send('configuration-changed', { key: localKey });
    }
    this.onUpdated(localKey, this.scope);
  }

  #localKey(key = ''): string {
    return [this.section, key].filter(Boolean).join('.');
  }
}

/** The value as it will be read from the file. One that has no JSON form would keep all settings from being saved. */
function toJsonValue(key: string, value: unknown): unknown {
  try {
    return JSON.parse(JSON.stringify(value));
  } catch (error: unknown) {
    throw new Error(`The value for the setting ${key} can't be stored: it has no JSON form`, {
      cause: error,
    });
  }
}
