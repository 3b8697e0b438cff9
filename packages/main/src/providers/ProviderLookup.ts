import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import type { RegisteredProvider } from './RegisteredProvider.ts';

/** The providers, for those who do something with them. */
export interface ProviderLookup {
  /** Fails when no provider has the internal id. */
  getMatchingProvider(internalId: string): RegisteredProvider;
  toProviderInfo(provider: RegisteredProvider): ProviderInfo;
}
