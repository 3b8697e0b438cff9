/*
 * Declares the requests that read, switch and set experimental configuration by key. Switching and
 * setting return nothing, so a caller has to ask again for the state.
 */
import type { ConfigurationScope } from '../configuration.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

/**
 * One scope or a list of them.
 */
type Scopes = ConfigurationScope | ConfigurationScope[];

export const experimentalConfiguration = area('experimental-configuration-manager', {
  isExperimentalConfigurationEnabled: request<[key: string, scope?: Scopes], boolean>(),
  enableExperimentalConfiguration: request<[key: string, scope?: Scopes], void>(),
  disableExperimentalConfiguration: request<[key: string, scope?: Scopes], void>(),
  updateExperimentalConfigurationValue: request<[key: string, value: unknown, scope?: Scopes], void>(),
});
