/*
 * Checks how preflight checks decide on an installation, and that installing and updating call
 * what the provider has registered. Small builders make checks that succeed, warn, fail or reject,
 * and a table pairs lists of them with the outcome and the results that `endCheck` receives.
 */
import type { CheckResult } from '@velkor-desktop/api';
import { expect, test, vi } from 'vitest';
import { createTestProvider } from '../testing/createTestProvider.ts';

const check = (title: string, execute: () => Promise<CheckResult>) => ({ title, execute });
const good = check('good', async () => ({ successful: true }));
const warning = check('warning', async () => ({ successful: false, severity: 'warning' }));
const bad = check('bad', async () => ({ successful: false, description: 'no space' }));
/**
 * Rejects with whatever it is given, so that a value that isn't an `Error` can be tried too.
 */
const failing = (error: unknown) => check('failing', () => Promise.reject(error));

// A warning lets the run go on and pass, while a failure or an error ends it. In [good, bad, good]
// the third check is never started, so two results are expected.
test.each([
  ['none', undefined, true, []],
  ['a warning', [warning, good], true, [{ name: 'warning', successful: false }, { name: 'good' }]],
  ['a failure', [good, bad, good], false, [{ name: 'good' }, { name: 'bad', description: 'no space' }]],
  ['an error', [failing(new Error('oops')), good], false, [{ successful: false, description: 'oops' }]],
  ['a thrown text', [failing('oops')], false, [{ successful: false, description: 'unknown error' }]],
])('preflight checks with %s', async (_, checks, passed, expected) => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const { registry, provider } = await createTestProvider();
  // Stays undefined for 'none', so that this row covers an installation without any preflight
  // function.
  const preflightChecks = checks && (() => checks);
  provider.registerInstallation({ preflightChecks, install: async () => {} });
  const [startCheck, endCheck] = [vi.fn(), vi.fn()];
  const run = registry.installations.runPreflightChecks('0', { startCheck, endCheck }, false);
  await expect(run).resolves.toBe(passed);
  // Compares just the properties that a row names, but the number of results has to match.
  expect(endCheck.mock.calls.flat()).toMatchObject(expected);
  expect(startCheck).toHaveBeenCalledTimes(expected.length);
  log.mockRestore();
});

test('installs and updates what has been registered', async () => {
  const { registry, provider } = await createTestProvider();
  const { installations } = registry;
  // Nothing is registered yet, so both calls reject and name the internal id.
  await expect(installations.installProvider('0')).rejects.toThrow('No matching installation for provider 0');
  await expect(installations.updateProvider('0')).rejects.toThrow('No matching update for provider 0');
  const [install, update] = [vi.fn(async () => {}), vi.fn(async () => {})];
  provider.registerInstallation({ install });
  provider.registerUpdate({ version: '2', update });
  await installations.installProvider('0');
  await installations.updateProvider('0');
  expect(install).toHaveBeenCalledOnce();
  expect(update).toHaveBeenCalledOnce();
});
