import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

type Connections = 'containerConnections' | 'kubernetesConnections' | 'vmConnections';

/** The providers, as far as the status bar's pins need them. */
export interface PinnableProviders {
  getProviderInfos(): readonly (Pick<ProviderInfo, 'id' | 'name'> &
    Record<Connections, readonly unknown[]>)[];
  readonly onDidChange: Event<void>;
}

/** Under this symbol the container holds the `PinnableProviders`. */
export const PinnableProviders = Symbol.for('PinnableProviders');
