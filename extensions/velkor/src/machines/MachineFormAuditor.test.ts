/*
 * Checks what the auditor says of a form, how often it asks Homebrew and which context value it
 * sets. The system's programs are replaced by a stub or a script, so a test decides what is
 * installed. The first test compares the whole list of records, so an unexpected extra one fails
 * it too.
 */
import { process } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { failWith, scriptSystem } from '../testing/scriptEngine.ts';
import { MachineFormAuditor } from './MachineFormAuditor.ts';

/**
 * Fragments that tell the two records apart without repeating their full text.
 */
const PROBLEMS = { image: /^'Image' and 'Image URI'/, krunkit: /'krunkit' binary/ };

// The krunkit warning needs an engine from Homebrew: with `brew` alone there is none. An empty
// `image-uri` beside an image is no conflict.
test.each<[object, string[], RegExp[]]>([
  [{}, [], []],
  [{ image: 'a', 'image-uri': 'b' }, [], [PROBLEMS.image]],
  [{ image: 'a', 'image-uri': '' }, ['brew', 'velkor', 'krunkit'], []],
  [{}, ['brew', 'velkor'], [PROBLEMS.krunkit]],
  [{}, ['brew'], []],
])('the form %o on a system with %o', async (form, installed, problems) => {
  startFakeApi({ platform: 'darwin' });
  process.exec = async (command, args = []) => {
    // The last argument is taken as what is being looked for, and anything not in the list fails
    // as a command would.
    if (!installed.includes(args.at(-1) ?? '')) throw failWith('no such formula');
    return { command, stdout: '', stderr: '' };
  };
  const items = Object.fromEntries(
    Object.entries(form).map(([key, value]) => [`velkor.factory.machine.${key}`, value]),
  );
  const { records } = await new MachineFormAuditor({ wslEnabled: false }).auditItems(items);
  expect(records).toEqual(
    problems.map(problem => ({ type: expect.any(String), record: expect.stringMatching(problem) })),
  );
});

test('asks Homebrew only every ten seconds, however much is typed', async () => {
  // Faking just this clock is enough, since the auditor measures with it; promises go on as usual.
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const { calls } = scriptSystem('darwin', { 'list --verbose krunkit': failWith('no such formula') });
  const auditor = new MachineFormAuditor({ wslEnabled: false });
  const type = () => auditor.auditItems({});
  const timesAsked = () => calls.filter(call => call.endsWith('krunkit')).length;
  // Two audits begin before there is an answer and one comes after it, yet all three must share
  // one question.
  const results = [...(await Promise.all([type(), type()])), await type()];
  expect(results.map(({ records }) => records.length)).toEqual([1, 1, 1]);
  expect(timesAsked()).toBe(1);
  // Exactly the time an answer holds, so this also fixes the boundary: at ten seconds it has
  // expired.
  vi.advanceTimersByTime(10_000);
  await type();
  expect(timesAsked()).toBe(2);
});

test.each([
  ['wsl', false, true],
  ['hyperv', true, false],
  [undefined, true, true],
  [undefined, false, false],
])('with the provider %s, and WSL %s, the machine is one of WSL: %s', async (provider, wslEnabled, isWSL) => {
  const { contextValues } = startFakeApi({ platform: 'win32' });
  // Keeps Homebrew out of it: each command fails, and the audit still has to reach the context
  // value.
  process.exec = () => Promise.reject(failWith('no brew'));
  await new MachineFormAuditor({ wslEnabled }).auditItems({
    'velkor.factory.machine.win.provider': provider,
  });
  expect(contextValues.get('velkor.isCreateWSLOptionSelected')).toBe(isWSL);
});
