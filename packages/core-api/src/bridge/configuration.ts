import type { ConfigurationScope, IConfigurationPropertyRecordedSchema } from '../configuration.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const configuration = area('configuration-registry', {
  /** By dotted key. */
  getConfigurationProperties: request<[], Record<string, IConfigurationPropertyRecordedSchema>>(),
  getConfigurationValue: request<[key: string, scope?: ConfigurationScope], unknown>(),
  /** Without a value the setting is removed, and its default holds again. */
  updateConfigurationValue: request<
    [key: string, value?: unknown, scope?: ConfigurationScope | ConfigurationScope[]],
    void
  >(),
});
