/*
 * Registers a running Docker-type engine with the container registry found in an inversify
 * container, under the fixed provider id `test`. The connection is named after the last part of
 * the socket's path: `/tmp/a/docker.sock` becomes `docker.sock`. Its status is `started` on each
 * query, and its update event has an emitter that nobody keeps, so it doesn't fire.
 */
import { basename } from 'node:path';
import type { UpdateContainerConnectionEvent } from '@velkor-desktop/api';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Container } from 'inversify';
import { ContainerProviderRegistry } from '../engines/ContainerProviderRegistry.ts';

/** Gives the application's services an engine. What is returned takes it away. */
export function connectTestEngine(container: Container, socketPath: string): Disposable {
  const { connections } = container.get(ContainerProviderRegistry);
  return connections.registerContainerConnection(
    { id: 'test', name: 'Test' },
    { name: basename(socketPath), type: 'docker', endpoint: { socketPath }, status: () => 'started' },
    { onBeforeDidUpdateContainerConnection: new EventEmitter<UpdateContainerConnectionEvent>().event },
  );
}
