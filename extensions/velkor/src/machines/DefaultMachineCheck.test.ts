/*
 * Checks when the user is asked about the default machine, and which connection is set after
 * "Yes". The engine's answers are scripted for two machines, of which `velkor-machine-default`
 * runs and the other is merely listed.
 */
import { window } from '@velkor-desktop/api';
import { expect, test } from 'vitest';
import { createMachine, failWith, scriptEngine } from '../testing/scriptEngine.ts';
import { DefaultMachineCheck } from './DefaultMachineCheck.ts';

const NAME = 'velkor-machine-default';
const DIFFERS = /^Velkor Machine 'velkor-machine-default' is running but not the default machine/;

interface Case {
  /** The machine that is marked as the default one. */
  marked?: string;
  connection?: string;
  rootful?: boolean;
}

/**
 * Without a `connection` the engine lists none. A `failure` makes the command that sets the
 * default connection fail. `made` gives the last command that the engine got.
 */
async function setUp({ marked, connection, rootful }: Case, failure?: Error) {
  const { api, calls } = await scriptEngine('darwin', {
    'system connection list': connection ? [{ Name: connection, Default: true }] : [],
    'system connection default': failure ?? '',
    'machine inspect': [{ Name: NAME, Rootful: rootful }],
  });
  const machines = [
    createMachine({ Running: true, Default: marked === NAME }),
    createMachine({ Name: 'other', Default: marked === 'other' }),
  ];
  const check = new DefaultMachineCheck();
  const questions = () => api.callsOf('window.showInformationMessage').map(([question]) => question);
  return { api, questions, run: () => check.checkDefaultMachine(machines), made: () => calls.at(-1) };
}

// The first three leave the user alone; the third has no marked machine, so the name comes from
// the connection without its `-root`. The last has neither, so the question can't name a default
// machine.
test.each<[Case, RegExp | undefined, string?]>([
  [{ marked: NAME, connection: NAME }, undefined],
  [{ marked: NAME, connection: `${NAME}-root`, rootful: true }, undefined],
  [{ connection: `${NAME}-root`, rootful: true }, undefined],
  [{ marked: NAME, connection: NAME, rootful: true }, /^Rootful Velkor Machine/, `${NAME}-root`],
  [{ marked: 'other' }, /\(default is 'other'\)\. This/, NAME],
  [{ connection: 'other-root', rootful: true }, /\(default is 'other'\)\. This/, `${NAME}-root`],
  [{}, /not the default machine\. This/, NAME],
])('the running machine, when %o, leads to %s', async (given, question, expected) => {
  const { questions, run, made } = await setUp(given);
  // Answers with the first button, which is "Yes" in the question and "OK" in the message after
  // it.
  window.showInformationMessage = async (_message, answer) => String(answer);
  await run();
  if (!question) return expect(questions()).toEqual([]);
  const done = `Velkor Machine '${NAME}' is now the default machine on the CLI.`;
  expect(questions()).toEqual([expect.stringMatching(question), done]);
  expect(made()).toBe(`applehv: system connection default ${expected}`);
});

test('asks again after "Cancel", but not after "Ignore" or a failure', async () => {
  const { api, questions, run } = await setUp({ marked: 'other' }, failWith('no'));
  for (const answer of ['Cancel', undefined, 'Ignore', 'Yes']) {
    window.showInformationMessage = async () => answer;
    await run();
  }
  // Four runs give three questions: "Cancel" and a closed message leave the next one open,
  // "Ignore" ends them, so "Yes" is never given.
  expect(questions()).toEqual(Array(3).fill(expect.stringMatching(DIFFERS)));
  const { api: other, questions: others, run: again } = await setUp({ marked: 'other' }, failWith('no'));
  window.showInformationMessage = async () => 'Yes';
  await again();
  // The first "Yes" has failed, so this run stays silent.
  await again();
  expect(others()).toHaveLength(1);
  expect(other.callsOf('window.showErrorMessage')).toHaveLength(1);
  expect(api.callsOf('window.showErrorMessage')).toEqual([]);
});
