import { createTemporaryFolder } from '@velkor-desktop/main/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/main/testing/eventually';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createMachine, scriptSystem } from './testing/scriptEngine.ts';
import { VelkorExtension } from './VelkorExtension.ts';

test.each([
  ['win32', ['hypervPrep', 'uninstallLegacyVelkorInstaller', 'onboarding.installWSL']],
  ['darwin', ['socketCompatibilityMode', 'enableCompatibilityMode']],
] as const)('brings what only %s has', async (platform, commands) => {
  vi.stubEnv('HOME', await createTemporaryFolder());
  onTestFinished(() => void vi.unstubAllEnvs());
  const { api } = scriptSystem(platform, {
    '--version': 'velkor version 5.4.0',
    'machine list': [createMachine({ Running: true })],
    'machine inspect': [],
    'connection list': [],
  });
  const extension = new VelkorExtension(api.context);
  await extension.activate();
  const [provider] = api.providers;
  await eventually(() => {
    expect([...api.commands.keys()]).toEqual(expect.arrayContaining(commands.map(name => `velkor.${name}`)));
    expect(provider).toMatchObject({ status: 'ready', update: { version: expect.any(String) } });
  });
  expect(provider?.installation?.preflightChecks?.()).not.toEqual([]);
  expect(provider?.containerFactory).toBeDefined();
  expect(await provider?.cleanup?.getActions()).toHaveLength(3);
  expect(console.error).not.toHaveBeenCalled();

  await extension.deactivate();
  api.stop();
  expect(api.commands.size).toBe(0);
});
