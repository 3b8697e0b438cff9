import type { RegistryAuthConfig } from '@velkor-desktop/api';
import type { ImageUpdateStatus } from '@velkor-desktop/core-api/image-update';

/** By server. */
export type Logins = Record<string, { username: string; password: string }>;

/** What the engines' images need of the registries that they come from. */
export interface RegistryCredentials {
  getAuthconfigForImage(imageName: string): RegistryAuthConfig | undefined;
  /** The user's credentials for a build; only those that are valid, unless told not to try them. */
  getRegistryConfig(validate?: boolean): Promise<Logins>;
  readonly images: {
    /** Answers a failure as a status. */
    checkImageUpdateStatus(
      imageReference: string,
      tag: string,
      localDigests: string[],
      areFromRegistry?: boolean,
    ): Promise<ImageUpdateStatus>;
  };
}

/** Under this symbol the container holds the `RegistryCredentials`. */
export const RegistryCredentials = Symbol.for('RegistryCredentials');
