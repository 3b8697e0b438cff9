/*
 * One scenario takes an autostart from registration to failure. Registering is refused until an
 * engine has been initialised; afterwards one provider with its setting on and one with it off go
 * through the launch. The order counts: the second provider is switched off before `start` reads
 * the setting, and switched on later so that the change listener has to react.
 */
import type { ContainerProviderConnection } from '@velkor-desktop/api';
import { expect, test, vi } from 'vitest';
import { createTestProvider } from '../testing/createTestProvider.ts';
import { AutostartEngine } from './AutostartEngine.ts';

test('providers start with the application as far as the user wants it', async () => {
  const log = vi.spyOn(console, 'log').mockReturnValue();
  const { registry, provider, configurationRegistry, engines } = await createTestProvider();
  expect(() => provider.registerAutostart({ start: async () => {} })).toThrow(
    'no autostart engine has been registered. Autostart feature is disabled',
  );
  const engine = new AutostartEngine(configurationRegistry, registry, { name: 'Velkor Desktop' });
  engine.init();

  const connection: ContainerProviderConnection = {
    name: 'engine',
    type: 'docker',
    endpoint: { socketPath: '/engine.sock' },
    status: () => 'started',
  };
  provider.registerContainerProviderConnection(connection);
  const statuses: string[] = [];
  registry.onDidUpdateContainerConnection(({ status }) => statuses.push(status));
  const start = vi.fn<Parameters<typeof provider.registerAutostart>[0]['start']>(async (_logger, context) => {
    // The context takes updates only for connections that this provider has registered, and it
    // tells them apart by name here, as the rest of the object is the same.
    expect(() => context?.updateContainerConnection({ ...connection, name: 'other' })).toThrow(
      'container connection other is not registered by provider X',
    );
    context?.updateContainerConnection(connection);
  });
  // The second registration takes the place of the first. Disposing the first one afterwards must
  // leave its successor alone, or `start` would not be called below.
  const replaced = provider.registerAutostart({ start: async () => {} });
  provider.registerAutostart({ start });
  replaced.dispose();
  const off = registry.createProvider('me.off', 'Off', { id: 'off', name: 'Off', status: 'installed' });
  const startOff = vi.fn(async () => {});
  off.registerAutostart({ start: startOff });
  const key = 'preferences.me.off.engine.autostart';
  await configurationRegistry.updateConfigurationValue(key, false);

  engines.attach('x.engine');
  engine.start();
  await vi.waitFor(() => expect(statuses).toEqual(['starting', 'started']));
  expect(startOff).not.toHaveBeenCalled();
  await configurationRegistry.updateConfigurationValue(key, true);
  expect(startOff).toHaveBeenCalledOnce();
  expect(start).toHaveBeenCalledOnce();

  const failures = vi.spyOn(console, 'error').mockReturnValue();
  startOff.mockRejectedValueOnce(new Error('no memory'));
  // The value is already `true`. Writing it again still starts the provider, this time with the
  // rejecting mock, and the failure ends up in the console instead of in this call.
  await configurationRegistry.updateConfigurationValue(key, true);
  await vi.waitFor(() =>
    expect(failures).toHaveBeenCalledWith('Failed to autostart me.off container engine', expect.any(Error)),
  );
  engine.dispose();
  vi.restoreAllMocks();
  log.mockRestore();
});
