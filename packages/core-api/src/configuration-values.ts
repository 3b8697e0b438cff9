import type {
  CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE,
  CONFIGURATION_SYSTEM_MANAGED_LOCKED_SCOPE,
} from './configuration-scope.ts';

export const CONFIGURATION_SCOPES = [
  'DEFAULT',
  'ContainerConnection',
  'KubernetesConnection',
  'VmConnection',
  'ContainerProviderConnectionFactory',
  'KubernetesProviderConnectionFactory',
  'VmProviderConnectionFactory',
  'DockerCompatibility',
  'Onboarding',
] as const;

/** Names where a property is offered and, in reads and updates, whose values are meant. */
export type ConfigurationScopeName = (typeof CONFIGURATION_SCOPES)[number];

/** The fields of a connection's record that tell whose settings are meant. */
export interface ConfigurationConnection {
  name?: string;
  endpoint?: { socketPath?: string; apiURL?: string };
}

export type ConfigurationScope =
  | ConfigurationScopeName
  | typeof CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE
  | typeof CONFIGURATION_SYSTEM_MANAGED_LOCKED_SCOPE
  | ConfigurationConnection;

/** The settings of one section. It holds no values of its own: all views of a scope see the same. */
export interface Configuration {
  get<T>(key?: string): T | undefined;
  get<T>(key: string | undefined, fallback: T): T;
  has(key: string): boolean;
  /**
   * Without a value the setting is removed, and its default holds again. `onDidChangeConfiguration` doesn't fire: it tells of
   * the user's changes.
   */
  update(key: string, value?: unknown): Promise<void>;
}

export interface ConfigurationChangeEvent {
  affectsConfiguration(section: string, scope?: ConfigurationScope): boolean;
}
