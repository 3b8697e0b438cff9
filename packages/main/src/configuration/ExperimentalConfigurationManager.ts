/*
 * Turns experimental features on and off through the configuration registry, and tells whether
 * they are on. It keeps no values itself: writes pass the whole dotted key on, while reads split
 * it into section and property first. Telemetry is sent by the general update alone, not by
 * enabling or disabling.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import type { experimentalConfiguration } from '@velkor-desktop/core-api/bridge/experimentalConfiguration';
import { type ConfigurationScope, IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { inject, injectable } from 'inversify';
import { UsageTracker } from '../host/UsageTracker.ts';

type Scopes = ConfigurationScope | ConfigurationScope[];

/** Switches features that are still tried out. The setting of one that is on holds an object, of one that is off `false`. */
@injectable()
export class ExperimentalConfigurationManager implements HandlersOf<typeof experimentalConfiguration> {
  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
  ) {}

  /** Both parts are empty for a key that has no two. */
  parseKey(key: string): { section: string; property: string } {
    // The split is at the first dot: `a.b.c` gives `a` and `b.c`.
    const [, section = '', property = ''] = /^([^.]+)\.(.+)$/s.exec(key) ?? [];
    return { section, property };
  }

  async updateExperimentalConfigurationValue(key: string, value: unknown, scope?: Scopes): Promise<void> {
    await this.configurationRegistry.updateConfigurationValue(key, value, scope);
    // Reached only once the registry's update has succeeded, so a failed one isn't tracked.
    this.telemetry.track('experimentalConfigurationUpdate', { key, enabled: isObject(value) });
  }

  enableExperimentalConfiguration(key: string, scope?: Scopes): Promise<void> {
    return this.#updateEach(key, {}, scope);
  }

  disableExperimentalConfiguration(key: string, scope?: Scopes): Promise<void> {
    return this.#updateEach(key, false, scope);
  }

  async #updateEach(key: string, value: unknown, scope?: Scopes): Promise<void> {
    // No scope makes a list of one `undefined`, hence one update; an empty list makes none. As
    // each update is awaited, a failure leaves the later scopes untouched.
    for (const each of [scope].flat()) {
      await this.configurationRegistry.updateConfigurationValue(key, value, each);
    }
  }

  /** With several scopes, whether it is on in one of them. */
  isExperimentalConfigurationEnabled(key: string, scope?: Scopes): boolean {
    const { section, property } = this.parseKey(key);
    if (!section) return false;
    const read = (each?: ConfigurationScope): unknown =>
      this.configurationRegistry.getConfiguration(section, each).get(property);
    // In a list only objects count, so `true` is off here, and so is an empty list.
    if (Array.isArray(scope)) return scope.some(each => isObject(read(each)));
    const value = read(scope);
    return isObject(value) || value === true;
  }
}

function isObject(value: unknown): boolean {
  // `typeof null` is `object` too, so without the second check a setting of `null` would count as
  // on.
  return typeof value === 'object' && value !== null;
}
