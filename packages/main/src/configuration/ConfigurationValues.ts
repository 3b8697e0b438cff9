import {
  CONFIGURATION_DEFAULT_SCOPE,
  CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE,
  CONFIGURATION_SYSTEM_MANAGED_LOCKED_SCOPE,
  type ConfigurationScope,
} from '@velkor-desktop/core-api/configuration';

/** The values of every setting by dotted key: one flat map for each scope, which all that read and write it share. */
export class ConfigurationValues {
  /** What settings are worth until anybody sets them. Apart from the user's values, so that they are never saved. */
  readonly registeredDefaults = new Map<string, unknown>();
  readonly #scopes = new Map<string, Map<string, unknown>>();
  readonly #isUsable: (key: string, value: unknown) => boolean;

  /** Reading passes over values that aren't usable. They stay where they are, and so in the user's file. */
  constructor(isUsable: (key: string, value: unknown) => boolean) {
    this.#isUsable = isUsable;
  }

  /** What was set in the scope. */
  of(scope: ConfigurationScope): Map<string, unknown> {
    const key = storageKey(scope);
    const values = this.#scopes.get(key) ?? new Map<string, unknown>();
    this.#scopes.set(key, values);
    return values;
  }

  /** The user's values stand before the administrator's defaults, and those before the registered ones. */
  read(scope: ConfigurationScope, key: string): unknown {
    return this.#layerWith(scope, key)?.get(key);
  }

  has(scope: ConfigurationScope, key: string): boolean {
    return this.#layerWith(scope, key) !== undefined;
  }

  #layerWith(scope: ConfigurationScope, key: string): Map<string, unknown> | undefined {
    return this.#layers(scope).find(values => values.has(key) && this.#isUsable(key, values.get(key)));
  }

  #layers(scope: ConfigurationScope): Map<string, unknown>[] {
    const values = this.of(scope);
    return isUserScope(scope)
      ? [values, this.of(CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE), this.registeredDefaults]
      : [values];
  }
}

/** Whether the scope's values are the user's own, which are saved. */
export function isUserScope(scope: ConfigurationScope): boolean {
  return storageKey(scope) === CONFIGURATION_DEFAULT_SCOPE;
}

export function isSameScope(one: ConfigurationScope, other: ConfigurationScope): boolean {
  // Several scope names share the user's values, but connections are told apart by where their values are.
  if (typeof one === 'string' || typeof other === 'string') return one === other;
  return storageKey(one) === storageKey(other);
}

function storageKey(scope: ConfigurationScope): string {
  if (typeof scope === 'string') {
    const isManaged =
      scope === CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE ||
      scope === CONFIGURATION_SYSTEM_MANAGED_LOCKED_SCOPE;
    return isManaged ? scope : CONFIGURATION_DEFAULT_SCOPE;
  }
  const { name, endpoint } = scope;
  if (name && endpoint?.socketPath) return `container-connection:${name}.${endpoint.socketPath}`;
  if (endpoint?.apiURL) return `kubernetes-connection:${endpoint.apiURL}`;
  return CONFIGURATION_DEFAULT_SCOPE;
}
