import type { Registry, RegistrySuggestedProvider } from '../image-registry.ts';

/** Events are logged in the page, so the secret stays out of them. */
type PublicRegistry = Omit<Registry, 'secret'>;

export interface ImageEvents {
  'registry-register': [registry: PublicRegistry];
  'registry-unregister': [registry: PublicRegistry];
  /** A registry's credentials changed, or an extension proposes a registry, or no longer does. */
  'registry-update': [registry: PublicRegistry | RegistrySuggestedProvider];

  'image-checker-provider-update': [checker: { id: string }];
  'image-checker-provider-remove': [checker: { id: string }];
  'image-files-provider-update': [provider: { id: string }];
  'image-files-provider-remove': [provider: { id: string }];

  /** The task of a build changed; the number is the one that the page gave the build. */
  'build-image-task-update': [taskId: number];
  'build-image-task-delete': [taskId: number];
}
