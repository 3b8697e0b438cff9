import {
  CONFIGURATION_LOCKED_KEY,
  CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE,
  CONFIGURATION_SYSTEM_MANAGED_LOCKED_SCOPE,
} from '@velkor-desktop/core-api/configuration';
import type { ConfigurationValues } from './ConfigurationValues.ts';

/** What the administrator has locked. */
export class LockedKeysView {
  constructor(private readonly values: ConfigurationValues) {}

  getLockedKeysArray(): unknown[] | undefined {
    const locked = this.values.of(CONFIGURATION_SYSTEM_MANAGED_LOCKED_SCOPE).get(CONFIGURATION_LOCKED_KEY);
    return Array.isArray(locked) ? locked : undefined;
  }

  getAllKeys(): Set<unknown> {
    return new Set(this.getLockedKeysArray());
  }

  /** The value that nobody can change: absent when the key isn't locked, or is locked without a value. */
  get(key: string): unknown {
    if (!this.getLockedKeysArray()?.includes(key)) return undefined;
    return this.values.read(CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE, key);
  }
}
