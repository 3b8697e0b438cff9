import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

const KINDS = ['container', 'kubernetes', 'vm'] as const;

/** How the first kind of connection is called that the provider can create, and the button for it. */
export function describeCreation(provider: ProviderInfo): {
  canCreate: boolean;
  displayName: string;
  buttonTitle: string;
} {
  const kind = KINDS.find(each => provider[`${each}ProviderConnectionCreation`]);
  return {
    canCreate: kind !== undefined,
    displayName: (kind && provider[`${kind}ProviderConnectionCreationDisplayName`]) || provider.name,
    buttonTitle: (kind && provider[`${kind}ProviderConnectionCreationButtonTitle`]) || 'Create new',
  };
}
