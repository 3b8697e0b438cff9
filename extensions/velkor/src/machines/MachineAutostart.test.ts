/*
 * Checks that quitting stops the machine that autostart has started, and leaves alone one that ran
 * before.
 */
import { provider as providers } from '@velkor-desktop/api';
import { expect, test } from 'vitest';
import { createMachine, type EngineAnswers, scriptEngine } from '../testing/scriptEngine.ts';

const list = (machines: Record<string, boolean>) =>
  Object.entries(machines).map(([Name, Running]) => createMachine({ Name, Running }));

test.each([
  [
    'stops the machine that started with it',
    { one: false, two: false },
    ['machine start one', 'machine stop one'],
  ],
  ['leaves a machine that the user has started', { one: false, two: true }, []],
])('quitting %s', async (_what, machines, expected) => {
  // The engine reads this object at each call, so changing it later changes what it lists.
  const answers: EngineAnswers = { 'machine list': list(machines) };
  const { calls, machineAutostart } = await scriptEngine('darwin', answers);
  const log = { log: () => {}, warn: () => {}, error: () => {} };
  providers.getProviderLifecycleContext = () => ({ log });
  await machineAutostart.start(log);

  // Both run now, and in the other order, so the machine to stop has to be found by its name, not
  // by its place.
  answers['machine list'] = list({ two: true, one: true });
  await machineAutostart.stopAutoStartedMachine();
  const changes = calls.map(call => call.replace('applehv: ', ''));
  expect(changes.filter(call => /machine (start|stop)/.test(call))).toEqual(expected);
});
