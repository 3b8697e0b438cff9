import type { ConnectionFactoryInfo, ConnectionFactoryType } from '@velkor-desktop/api';
import type { RegisteredProvider } from './RegisteredProvider.ts';

/** Describes how new connections of the type can be made. */
export function createConnectionFactoryInfo(
  provider: RegisteredProvider,
  type: ConnectionFactoryType,
): ConnectionFactoryInfo {
  const factory = provider.getConnectionFactory(type);
  return {
    providerId: provider.id,
    type,
    creationDisplayName: factory?.creationDisplayName,
    creationButtonTitle: factory?.creationButtonTitle,
    emptyConnectionMarkdownDescription: provider.emptyConnectionMarkdownDescription,
    images: provider.images,
  };
}
