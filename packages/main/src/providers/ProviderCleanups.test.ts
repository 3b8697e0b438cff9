/*
 * Runs the cleanups of three providers together and checks that a failing action and a failing
 * `getActions` are logged and tracked while the rest still gets done. Then it cleans up by a
 * single id, and asks for an id that no provider has.
 */
import { expect, test, vi } from 'vitest';
import { createTestProvider } from '../testing/createTestProvider.ts';

test('a cleanup that fails does not keep the others from being done', async () => {
  const { registry, provider, telemetry } = await createTestProvider();
  const other = registry.createProvider('me.y', 'Y', { id: 'y', name: 'Y', status: 'installed' });
  const third = registry.createProvider('me.z', 'Z', { id: 'z', name: 'Z', status: 'installed' });
  const execute = vi.fn(async () => {});
  const locked = async () => {
    throw new Error('locked');
  };
  provider.registerCleanup({
    getActions: async () => [
      { name: 'images', execute: locked },
      { name: 'volumes', execute },
    ],
  });
  other.registerCleanup({ getActions: locked });
  // `removeAll` needs `this` to reach `remove`, so it fails unless the action is called with the
  // cleanup as its receiver.
  const files = {
    getActions: async () => [{ name: 'files', execute: files.removeAll }],
    removeAll(): Promise<void> {
      return this.remove();
    },
    remove: execute,
  };
  third.registerCleanup(files);

  const logger = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };
  await registry.cleanups.executeCleanupActions(logger, []);
  // Once for 'volumes', although 'images' failed before it, and once for 'files', although the
  // second provider gave no actions.
  expect(execute).toHaveBeenCalledTimes(2);
  expect(logger.error.mock.calls.flat()).toEqual([
    'Error while executing cleanup action images: Error: locked',
    'Error while getting cleanup actions: Error: locked',
  ]);
  expect(telemetry.track).toHaveBeenLastCalledWith('executeCleanupActions', {
    success: false,
    error: [new Error('locked'), new Error('locked')],
  });
  // Internal ids follow the order of creation from '0', so '2' is the third provider.
  await registry.cleanups.executeCleanupActions(logger, ['2']);
  expect(execute).toHaveBeenCalledTimes(3);
  await expect(registry.cleanups.executeCleanupActions(logger, ['7'])).rejects.toThrow(
    'no provider matching provider id 7',
  );
});
