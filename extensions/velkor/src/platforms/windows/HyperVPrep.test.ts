/*
 * Runs the Hyper-V preparation against a scripted Windows whose answers the tests change between
 * calls. The setup scripts the version and the membership, starts the preparation and returns
 * helpers that read the two context values and the messages shown, and that run the command. The
 * tests follow the offer through engine versions, a version change, a successful run and failing
 * ones.
 */
import { commands, window } from '@velkor-desktop/api';
import { expect, test, vi } from 'vitest';
import { type EngineAnswers, failWith, scriptEngine } from '../../testing/scriptEngine.ts';

const PREPARATION = 'admin: system hyperv-prep --mounts 3';

async function setUp(version: string, isMember: boolean | Error) {
  const answers: EngineAnswers = { '--version': `velkor version ${version}` };
  // An Error makes the status query fail. A boolean becomes output with another section before the
  // header and an empty line after it, which the parsing has to get past.
  const setMember = (answer: boolean | Error) => {
    const membership = `Hyper-V Administrators Group membership:\r\n\r\n  Current user is ${answer ? 'a' : 'NOT a'} member`;
    answers['--status'] =
      answer instanceof Error
        ? answer
        : `Hyper-V vsock registry entries:\r\n  3 entries\r\n${membership}\r\n`;
  };
  setMember(isMember);
  const windows = await scriptEngine('win32', answers);
  const { api, hyperVPrep } = windows;
  await hyperVPrep?.init();
  const isOffered = () => [
    api.contextValues.get('velkor.hypervPrepSupported'),
    api.contextValues.get('velkor.hypervPrepNotApplied'),
  ];
  const told = () => [
    ...api.callsOf('window.showInformationMessage').map(([text]) => text),
    ...api.callsOf('window.showErrorMessage').map(([text]) => text),
  ];
  return {
    ...windows,
    answers,
    setMember,
    isOffered,
    told,
    prepare: () => commands.executeCommand('velkor.hypervPrep'),
  };
}

// The expected pair is supported, then offered. A release candidate of 6.0.0 doesn't count as
// supported, and a failing status on 6.0.0 leaves the offer standing.
test.each([
  ['5.4.0', false, [false, false]],
  ['6.0.0-rc1', false, [false, false]],
  ['6.0.0', false, [true, true]],
  ['6.0.0', true, [true, false]],
  ['6.0.0', failWith('busy'), [true, true]],
])('is offered where it helps: %s, %s', async (version, isMember, expected) => {
  const { isOffered } = await setUp(version, isMember);
  expect(isOffered()).toEqual(expected);
});

test('is offered as soon as the engine can do it', async () => {
  const { provider, answers, isOffered } = await setUp('5.4.0', false);
  answers['--version'] = 'velkor version 6.0.0';
  provider.updateVersion('6.0.0');
  // The version event starts a refresh that isn't awaited, so the values change a little later.
  await vi.waitFor(() => expect(isOffered()).toEqual([true, true]));
});

test('prepares Windows when the user agrees, and isn’t offered again', async () => {
  const { api, calls, telemetryLogger, isOffered, told, prepare } = await setUp('6.0.0', false);
  await prepare();
  expect(calls).not.toContain(PREPARATION);
  window.showInformationMessage = async () => 'Yes';
  await prepare();
  expect(calls).toContain(PREPARATION);
  expect(told().at(-1)).toContain('completed successfully.\n\nSign out');
  expect(telemetryLogger.logUsage).toHaveBeenCalledWith('velkor.hypervPrep', { status: 'notApplied' });
  // The scripted status still says NOT a member, as before a new login. The offer is gone because
  // the preparation ran in this session.
  expect(isOffered()).toEqual([true, false]);
  api.stop();
});

test('says why Windows isn’t prepared', async () => {
  const { answers, setMember, told, prepare } = await setUp('6.0.0', failWith('Access denied'));
  window.showInformationMessage = async () => 'Yes';
  await prepare();
  setMember(false);
  answers['--mounts'] = failWith('refused');
  await prepare();
  setMember(true);
  await prepare();
  // The helper lists information messages before errors, so the third run's text stands ahead of
  // the errors from the first two.
  expect(told()).toEqual([
    'Prepare Hyper-V now? Administrator approval (UAC) is required.',
    'Hyper-V preparation is already applied.',
    'Hyper-V preparation status check failed: Access denied',
    'Hyper-V preparation failed: refused',
  ]);
});
