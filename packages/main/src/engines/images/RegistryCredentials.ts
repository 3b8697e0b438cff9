import type { RegistryAuthConfig } from '@velkor-desktop/api';

/** The user's credentials for image registries. */
export interface RegistryCredentials {
  getAuthconfigForImage(imageName: string): RegistryAuthConfig | undefined;
}

/** Under this symbol the container holds the `RegistryCredentials`, where there are any. */
export const RegistryCredentials = Symbol.for('RegistryCredentials');
