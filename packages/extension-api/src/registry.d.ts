import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type {
  Registry,
  RegistryCreateOptions,
  RegistrySuggestedProvider,
} from '@velkor-desktop/core-api/image-registry';

export type {
  Registry,
  RegistryCreateOptions,
  RegistrySuggestedProvider,
} from '@velkor-desktop/core-api/image-registry';

/** Credentials in the form that engines take. */
export interface RegistryAuthConfig {
  username: string;
  password: string;
  serveraddress: string;
}

/** Makes the registries that the user adds. */
export interface RegistryProvider {
  readonly name: string;
  create(options: RegistryCreateOptions): Registry;
}

/** The image registries for which the application has credentials. */
export interface RegistryNamespace {
  /** The extension keeps the result: it isn't disposed when the extension stops. */
  registerRegistry(registry: Registry): Disposable;
  unregisterRegistry(registry: Registry): void;
  /** Proposes a well-known registry to the user; the extension keeps the result. */
  suggestRegistry(registry: RegistrySuggestedProvider): Disposable;
  registerRegistryProvider(provider: RegistryProvider): Disposable;
  readonly onDidRegisterRegistry: Event<Readonly<Registry>>;
  readonly onDidUpdateRegistry: Event<Readonly<Registry>>;
  readonly onDidUnregisterRegistry: Event<Readonly<Registry>>;
}
