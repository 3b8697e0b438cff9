import type { ProviderConnectionStatus, UpdateContainerConnectionEvent } from '@velkor-desktop/api';
import type { EngineType } from '@velkor-desktop/core-api/engine-info';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { onTestFinished } from 'vitest';
import { ContainerProviderRegistry } from '../engines/ContainerProviderRegistry.ts';
import type { RegistryCredentials } from '../imageRegistry/RegistryCredentials.ts';
import { createTestConfigurationRegistry } from './createTestConfigurationRegistry.ts';
import { createTestHost } from './createTestHost.ts';

/** The application's own container registry, and what it needs to have engines. */
export async function createTestContainerRegistry(registries?: Partial<RegistryCredentials>) {
  const apiSender = new RecordingApiSender();
  const tracked: { name: string; properties?: Record<string, unknown> }[] = [];
  const configurationRegistry = await createTestConfigurationRegistry({ apiSender });
  const registry = new ContainerProviderRegistry(
    apiSender,
    configurationRegistry,
    { track: (name, properties) => tracked.push({ name, properties }) },
    createTestHost(),
    {
      getAuthconfigForImage: () => undefined,
      getRegistryConfig: async () => ({}),
      images: {
        checkImageUpdateStatus: async () => ({ status: 'normal', updateAvailable: false, message: '' }),
      },
      ...registries,
    },
  );
  registry.init();
  // On a busy machine an engine isn't hung as soon as it would be for a user.
  await configurationRegistry.updateConfigurationValue('container-registry.providerTimeout', 600);
  onTestFinished(() => registry.dispose());

  const updates = new EventEmitter<UpdateContainerConnectionEvent>();
  /** Registers an engine under the id `test.` and its name. What is returned disposes it; its status may be changed. */
  const connect = (name: string, socketPath: string, type: EngineType = 'docker') => {
    const engine: { status: ProviderConnectionStatus | undefined; dispose(): unknown } = {
      status: 'started',
      dispose: () => registration.dispose(),
    };
    const registration = registry.connections.registerContainerConnection(
      { id: 'test', name: 'Test' },
      { name, type, endpoint: { socketPath }, status: () => engine.status },
      { onBeforeDidUpdateContainerConnection: updates.event },
    );
    return engine;
  };
  return { registry, configurationRegistry, apiSender, tracked, updates, connect };
}
