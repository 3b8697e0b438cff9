import type {
  ConnectionFactoryInfo,
  RegisterContainerConnectionEvent,
  UnregisterContainerConnectionEvent,
  UnsetConnectionFactoryEvent,
  UpdateContainerConnectionEvent,
  UpdateKubernetesConnectionEvent,
} from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';

/** What happens to the connections of providers, for extensions and for the engines. */
export class ConnectionEvents {
  readonly didRegisterContainerConnection = new EventEmitter<RegisterContainerConnectionEvent>();
  readonly didUnregisterContainerConnection = new EventEmitter<UnregisterContainerConnectionEvent>();

  /** For the engines, which must have acted before the others hear of it. */
  readonly beforeDidUpdateContainerConnection = new EventEmitter<UpdateContainerConnectionEvent>();
  readonly didUpdateContainerConnection = new EventEmitter<UpdateContainerConnectionEvent>();
  readonly didUpdateKubernetesConnection = new EventEmitter<UpdateKubernetesConnectionEvent>();

  readonly didSetConnectionFactory = new EventEmitter<ConnectionFactoryInfo>();
  readonly didUnsetConnectionFactory = new EventEmitter<UnsetConnectionFactoryEvent>();
}
