import type {
  ConnectionFactoryInfo,
  RegisterContainerConnectionEvent,
  UnregisterContainerConnectionEvent,
  UnsetConnectionFactoryEvent,
  UpdateContainerConnectionEvent,
  UpdateKubernetesConnectionEvent,
  UpdateVmConnectionEvent,
} from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';

interface ProviderRef {
  providerId: string;
}

/** What happens to the connections of providers, for extensions and for other services. */
export class ConnectionEvents {
  readonly didRegisterContainerConnection = new EventEmitter<RegisterContainerConnectionEvent>();
  readonly didUnregisterContainerConnection = new EventEmitter<UnregisterContainerConnectionEvent>();
  readonly didRegisterKubernetesConnection = new EventEmitter<ProviderRef>();
  readonly didUnregisterKubernetesConnection = new EventEmitter<ProviderRef>();
  readonly didRegisterVmConnection = new EventEmitter<ProviderRef>();
  readonly didUnregisterVmConnection = new EventEmitter<ProviderRef>();

  /** For who must have acted before the others hear of it. */
  readonly beforeDidUpdateContainerConnection = new EventEmitter<UpdateContainerConnectionEvent>();
  readonly didUpdateContainerConnection = new EventEmitter<UpdateContainerConnectionEvent>();
  readonly afterDidUpdateContainerConnection = new EventEmitter<UpdateContainerConnectionEvent>();
  readonly didUpdateKubernetesConnection = new EventEmitter<UpdateKubernetesConnectionEvent>();
  readonly didUpdateVmConnection = new EventEmitter<UpdateVmConnectionEvent>();

  readonly didSetConnectionFactory = new EventEmitter<ConnectionFactoryInfo>();
  readonly didUnsetConnectionFactory = new EventEmitter<UnsetConnectionFactoryEvent>();
}
