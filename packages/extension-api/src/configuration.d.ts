import type {
  Configuration,
  ConfigurationChangeEvent,
  ConfigurationScope,
} from '@velkor-desktop/core-api/configuration-values';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';

export type {
  Configuration,
  ConfigurationChangeEvent,
  ConfigurationScope,
} from '@velkor-desktop/core-api/configuration-values';

/** The user's settings. */
export interface ConfigurationNamespace {
  /** The settings whose keys begin with the section and a dot; all when there is none. */
  getConfiguration(section?: string, scope?: ConfigurationScope): Configuration;
  /** Tells of the user's changes, not of what extensions update. */
  readonly onDidChangeConfiguration: Event<ConfigurationChangeEvent>;
}
