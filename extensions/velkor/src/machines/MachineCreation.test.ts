/*
 * Runs `createMachine` against a scripted engine and compares the command lines that the engine
 * was asked to run. `scriptEngine` takes answers by command and records each call, with the
 * provider in front of it where there is one. The tests thus fix the arguments, their order and
 * the chosen provider together, while the last two follow creations that fail.
 */
import { arch } from 'node:process';
import type { ConnectionParameters } from '@velkor-desktop/api';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, test, vi } from 'vitest';
import { failWith, scriptEngine } from '../testing/scriptEngine.ts';

// The provider of new machines is written to the user's files, and the playbook where another user may have one.
beforeEach(async () => {
  const folder = await createTemporaryFolder();
  for (const name of ['HOME', 'TMPDIR']) vi.stubEnv(name, folder);
  return () => vi.unstubAllEnvs();
});

/**
 * The tests write the short ends of the setting ids, and the form is read by full ids: `cpus`
 * becomes `velkor.factory.machine.cpus`.
 */
const toParameters = (form: ConnectionParameters): ConnectionParameters =>
  Object.fromEntries(Object.entries(form).map(([key, value]) => [`velkor.factory.machine.${key}`, value]));

/**
 * Without a provider in the form a Mac gets libkrun, except on x64, so the expected prefix depends
 * on the computer that runs the tests.
 */
const MAC = arch === 'x64' ? 'applehv' : 'libkrun';

// Sizes go in as bytes. 1048000000 is 999.45 MiB and becomes 1000, 250e9 is 232.8 GiB and becomes
// 232, and the odd 1001 MiB becomes 1002. A `cpus` that is a number rather than a text adds no
// argument.
test.each<['darwin' | 'win32', string, ConnectionParameters, string]>([
  [
    'darwin',
    '5.3.0',
    { cpus: '2', memory: '1048000000', diskSize: 250e9, image: 'path' },
    `${MAC}: machine init --cpus 2 --memory 1000 --disk-size 232 --image path --rootful`,
  ],
  ['darwin', '4.5.0', { cpus: 2, image: 'p', rootful: false }, `${MAC}: machine init --image-path p`],
  ['darwin', '5.3.0', { memory: 1001 * 2 ** 20, rootful: false }, `${MAC}: machine init --memory 1002`],
  [
    'win32',
    '5.3.0',
    { 'image-uri': ' registry.example.com/os:1 ', 'user-mode-networking': 'on' },
    'wsl: machine init --image docker://registry.example.com/os:1 --rootful --user-mode-networking',
  ],
  [
    'win32',
    '5.3.0',
    {
      'win.provider': 'hyperv',
      'image-uri': 'https://a/b',
      name: 'dev',
      now: true,
      'import-native-ca': true,
    },
    'hyperv: machine init --image https://a/b --rootful dev --now',
  ],
])('asks the engine for a machine: %s, %s, %o', async (platform, version, form, expected) => {
  const answers = { '--version': `velkor version ${version}` };
  const { api, calls, machineCreation } = await scriptEngine(platform, answers);
  await machineCreation.createMachine(toParameters(form));
  // Questions for the version are left out. The exact match also proves that no start, ssh or stop
  // follows the creation.
  expect(calls.filter(call => call.includes('machine'))).toEqual([expected]);
  expect(api.contextValues.get('velkor-desktop.velkor.onboarding.velkorMachineExists')).toBe(true);
});

test.each([
  [true, true, 'wsl'],
  [false, true, 'hyperv'],
  [false, false, 'wsl'],
])('without a choice takes what Windows has: WSL %s, Hyper-V %s', async (wsl, hyperv, expected) => {
  // No version is answered here, so the arguments that depend on one stay away and only the
  // provider differs.
  const { calls, winPlatform, machineCreation } = await scriptEngine('win32', {});
  winPlatform.isWSLEnabled = async () => wsl;
  winPlatform.isHyperVEnabled = async () => hyperv;
  await machineCreation.createMachine({});
  expect(calls).toEqual([`${expected}: machine init`]);
});

test('newer engines get a playbook, and the system’s certificates', async () => {
  const { calls, machineCreation } = await scriptEngine('win32', { '--version': 'velkor version 6.0.0' });
  await machineCreation.createMachine(toParameters({ 'import-native-ca': true }));
  // The path of the playbook lies in a temporary folder, so just its place among the arguments is
  // fixed.
  expect(calls.at(-1)).toMatch(/^wsl: machine init --playbook \S+ --rootful --import-native-ca$/);
});

test('says why there is no machine, once', async () => {
  const { machineCreation } = await scriptEngine('darwin', { 'machine init': failWith('VM already exists') });
  // The anchors allow one line: a stderr that the message already contains must not follow it
  // again.
  await expect(machineCreation.createMachine({})).rejects.toThrow(/^failed: VM already exists\n$/);
});

test('refuses a WSL that is too old for the engine', async () => {
  const { calls, winPlatform, machineCreation } = await scriptEngine('win32', {
    '--version': 'velkor version 6.1.4',
  });
  const tooOld = { successful: false, description: 'It is old.', docLinksDescription: 'Update it.' };
  winPlatform.wslVelkorVersionCheck.executeFor = async () => tooOld;
  await expect(machineCreation.createMachine({})).rejects.toThrow('It is old. Update it.');
  // The check has to come before the engine is asked, or a machine would be left behind.
  expect(calls.join()).not.toContain('machine init');
});
