import type { ConfigurationChange } from '../configuration.ts';

export interface ConfigurationEvents {
  /** A value was stored or removed, in whatever scope, or a setting's allowed values changed. */
  'configuration-changed': [{ key: string; value?: unknown }];
  /** A value of the default scope was changed through the registry. */
  onDidChangeConfiguration: [ConfigurationChange];
}
