/*
 * Checks how the engine's version is found and remembered, and what the user is told about its
 * installation, without running a real program. setUp starts a fake API and replaces
 * `process.exec` with a lookup in a table of answers, which a test changes as it goes to install,
 * remove or switch the program. The test of several programs uses real files in a temporary
 * folder, since links and inodes decide there what counts as one.
 */
import { link, mkdir, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { process } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { getDetectionChecks, getMultipleVelkorInstallationsWarnings } from './describeInstallation.ts';
import { queryVelkor } from './queryVelkor.ts';
import { VelkorBinary } from './VelkorBinary.ts';

const NOT_FOUND = new Error('spawn velkor ENOENT');

function setUp(configuration = {}) {
  const api = startFakeApi({ configuration });
  const answers: Record<string, string | Error> = {};
  process.exec = async (command, args = []) => {
    // The key is the whole command line, such as `velkor --version`; a command without an entry
    // fails like a program that isn't there.
    const answer = answers[[command, ...args].join(' ')] ?? NOT_FOUND;
    if (answer instanceof Error) throw answer;
    return { command, stdout: answer, stderr: '' };
  };
  return { api, answers };
}

test('runs the engine’s program only until the version is known, or another program is chosen', async () => {
  const { api, answers } = setUp();
  const binary = new VelkorBinary();
  binary.init();
  const versions = () => Promise.all([binary.getBinaryInfo(), binary.getBinaryInfo()]);
  // A failure isn't kept, so the next pair of calls runs the program again.
  expect(await versions()).toEqual([undefined, undefined]);

  answers['velkor --version'] = 'velkor version 5.6.2';
  expect(await versions()).toEqual([{ version: '5.6.2' }, { version: '5.6.2' }]);
  // Four calls, two runs: the calls of a pair share one query, first for the failure and then for
  // the version.
  expect(api.callsOf('process.exec')).toHaveLength(2);
  // From here on this program would fail, so the version can only come from memory.
  answers['velkor --version'] = NOT_FOUND;
  expect(await binary.getBinaryInfo()).toEqual({ version: '5.6.2' });
  api.changeSetting('velkor.system', true);
  expect(await binary.getBinaryInfo()).toEqual({ version: '5.6.2' });

  answers['/mine/velkor --version'] = 'velkor version 6.0.0';
  api.changeSetting('velkor.binary.path', '/mine/velkor');
  expect(await binary.getBinaryInfo()).toEqual({ version: '6.0.0' });
  binary.dispose();
});

test('a version that was asked for before another program was chosen isn’t kept', async () => {
  const { api } = setUp();
  const slow = Promise.withResolvers<void>();
  process.exec = async command => {
    if (command === 'velkor') await slow.promise;
    return { command, stdout: command === 'velkor' ? '5.0.0' : '6.0.0', stderr: '' };
  };
  const binary = new VelkorBinary();
  binary.init();
  // The path is read before the first wait, so this query still runs `velkor` although the setting
  // changes right after.
  const early = binary.getBinaryInfo();
  api.changeSetting('velkor.binary.path', '/mine/velkor');
  slow.resolve();
  await early;
  expect(await binary.getBinaryInfo()).toEqual({ version: '6.0.0' });
});

test('a program that hangs is ended, and asked again', async () => {
  vi.useFakeTimers();
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  onTestFinished(() => {
    vi.useRealTimers();
    warn.mockRestore();
  });
  const { answers } = setUp();
  const answer = process.exec;
  // Settles only by cancellation, so without the time limit both callers would wait forever.
  process.exec = (command, _args, options) =>
    new Promise((_resolve, reject) =>
      options?.token?.onCancellationRequested(() => reject(Object.assign(new Error('killed'), { command }))),
    );
  const binary = new VelkorBinary();
  const hanging = binary.getBinaryInfo();
  const query = queryVelkor(['machine', 'list']);
  // The query fails while the timers advance, before `rejects` is attached below; with no handler
  // by then it would count as an unhandled rejection.
  query.catch(() => {});
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await hanging).toBeUndefined();
  expect(warn).toHaveBeenCalledOnce();
  await expect(query).rejects.toThrow('velkor has not answered within 30 seconds');
  process.exec = answer;
  answers['velkor --version'] = 'velkor version 5.6.2';
  expect(await binary.getBinaryInfo()).toEqual({ version: '5.6.2' });
});

test('warns of several programs, but not of several names for one', async () => {
  const folder = await createTemporaryFolder();
  const path = (name: string) => join(folder, name);
  await writeFile(path('velkor'), '');
  await symlink(path('velkor'), path('link'));
  await link(path('velkor'), path('hard'));
  await mkdir(path('folder'));
  await writeFile(path('other'), '');
  const { api, answers } = setUp();
  // Only `velkor` remains of these: `link` resolves to it, `hard` shares its inode, `folder` is no
  // file and `gone` doesn't exist.
  const listed = ['link', 'velkor', 'hard', 'folder', 'gone'].map(path);
  answers['which -a velkor'] = listed.join('\n');
  const getWarnings = () => getMultipleVelkorInstallationsWarnings({ version: '6.0.0' });
  expect(await getWarnings()).toEqual([]);

  answers['which -a velkor'] = [...listed, path('other')].join('\n');
  // `velkor` is named although `link` comes first in the list, as the file's own path replaces
  // that of a link.
  const paths = `${path('velkor')}, ${path('other')}`;
  expect(await getWarnings()).toMatchObject([{ details: expect.stringContaining(`PATH: ${paths}. This`) }]);
  api.changeSetting('velkor.binary.path', path('other'));
  expect(await getWarnings()).toEqual([]);
});

test('says where the engine wasn’t found', () => {
  vi.stubEnv('PATH', '/usr/bin');
  onTestFinished(() => void vi.unstubAllEnvs());
  setUp();
  expect(getDetectionChecks({ version: '6.0.0' })).toEqual([{ name: 'Velkor 6.0.0 found', status: true }]);
  const name = 'velkor cli was not found in the PATH';
  expect(getDetectionChecks({ version: '' })).toEqual([
    { name, details: 'Current path is /usr/bin', status: false },
  ]);
  setUp({ 'velkor.binary.path': '/mine' });
  expect(getDetectionChecks(undefined)).toMatchObject([{ details: 'Binary path set to /mine' }]);
});
