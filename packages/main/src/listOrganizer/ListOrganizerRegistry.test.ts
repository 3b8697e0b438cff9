/*
 * Checks how the registry merges a stored choice of columns with those that a table offers now,
 * using a real configuration registry from the test helper. Each test gets new registries, so no
 * stored list carries over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { ListOrganizerRegistry } from './ListOrganizerRegistry.ts';

const columns = ['image-name', 'status', 'age'];
const byDefault = [
  { id: 'image-name', label: 'Image Name', enabled: true, originalOrder: 0 },
  { id: 'status', label: 'Status', enabled: true, originalOrder: 1 },
  { id: 'age', label: 'Age', enabled: true, originalOrder: 2 },
];

let configurationRegistry: ConfigurationRegistry;
let registry: ListOrganizerRegistry;

beforeEach(async () => {
  configurationRegistry = await createTestConfigurationRegistry();
  registry = new ListOrganizerRegistry(configurationRegistry);
});

test('a table starts with its columns as they are', async () => {
  expect(await registry.loadListConfig('images', columns)).toEqual(byDefault);
  expect(configurationRegistry.getConfigurationProperties()['list.images']?.hidden).toBe(true);
});

// `age` and `image-name` keep their saved order, `gone` is dropped because the table doesn't offer
// it, and `status`, which was never saved, comes last and enabled. The numbers are positions in
// `columns`, not in the saved list.
test('keeps the user’s choice, puts new columns behind it and drops those that are gone', async () => {
  await registry.saveListConfig('images', [
    { id: 'age', label: 'Age', enabled: false, originalOrder: 2 },
    { id: 'gone', label: 'Gone', enabled: true, originalOrder: 3 },
    { id: 'image-name', label: 'Image Name', enabled: true, originalOrder: 0 },
  ]);
  const items = await registry.loadListConfig('images', columns);
  expect(items.map(({ id, enabled, originalOrder }) => [id, enabled, originalOrder])).toEqual([
    ['age', false, 2],
    ['image-name', true, 0],
    ['status', true, 1],
  ]);

  // The first line checks what the reset answers, the second that the saved choice no longer shows
  // up in a later load.
  expect(await registry.resetListConfig('images', columns)).toEqual(byDefault);
  expect(await registry.loadListConfig('images', columns)).toEqual(byDefault);
});

test('a setting that was damaged by hand gives the columns as they are', async () => {
  const warned = vi.spyOn(console, 'warn').mockReturnValue();
  // Taking `id` out of null throws the TypeError expected below, which the registry catches while
  // loading.
  await configurationRegistry.updateConfigurationValue('list.images', [null]);
  expect(await registry.loadListConfig('images', columns)).toEqual(byDefault);
  expect(warned).toHaveBeenCalledWith('Failed to load list config for images:', expect.any(TypeError));
  warned.mockRestore();
});
