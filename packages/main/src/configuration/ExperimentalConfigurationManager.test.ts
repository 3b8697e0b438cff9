/*
 * Puts the experimental switches to work on a registry made afresh for each test, with a mock in
 * place of the tracker. The cases settle which values count as on, which keys never do, and that
 * scopes are written one by one in the order given. The mock outlives each test, so its calls are
 * cleared before the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import type { ConfigurationRegistry } from './ConfigurationRegistry.ts';
import { ExperimentalConfigurationManager } from './ExperimentalConfigurationManager.ts';

const track = vi.fn();
let registry: ConfigurationRegistry;
let manager: ExperimentalConfigurationManager;

beforeEach(async () => {
  track.mockClear();
  registry = await createTestConfigurationRegistry();
  manager = new ExperimentalConfigurationManager(registry, { track });
});

test.each([
  { value: {}, single: true, several: true },
  { value: true, single: true, several: false },
  { value: false, single: false, several: false },
  { value: null, single: false, several: false },
  { value: undefined, single: false, several: false },
])('$value is on: $single, in a list of scopes: $several', async ({ value, single, several }) => {
  await manager.updateExperimentalConfigurationValue('test.feature', value);
  // `true` counts for a lone read only: it is on here, off in the list below, and tracked as not
  // enabled.
  expect(manager.isExperimentalConfigurationEnabled('test.feature')).toBe(single);
  expect(manager.isExperimentalConfigurationEnabled('test.feature', ['Onboarding', 'DEFAULT'])).toBe(several);
  expect(track.mock.calls).toEqual([
    ['experimentalConfigurationUpdate', { key: 'test.feature', enabled: several }],
  ]);
});

// Each lacks a character before or after its dot, so the key splits into nothing and no value is
// looked up.
test.each(['feature', 'feature.', '.feature'])('the key %s is never on', async key => {
  await registry.updateConfigurationValue(key, {});
  expect(manager.isExperimentalConfigurationEnabled(key)).toBe(false);
});

test('switches in every scope, one after the other', async () => {
  const changed: unknown[] = [];
  registry.onDidChangeConfiguration(({ value, scope }) => changed.push([scope, value]));
  await manager.enableExperimentalConfiguration('test.feature', ['DEFAULT', 'Onboarding']);
  // Without a scope there is still one update, which the registry reports under `DEFAULT`.
  await manager.disableExperimentalConfiguration('test.feature');
  expect(changed).toEqual([
    ['DEFAULT', {}],
    ['Onboarding', {}],
    ['DEFAULT', false],
  ]);
});
