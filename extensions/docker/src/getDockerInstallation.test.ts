/*
 * Puts stubs in place of process.exec to check how the version output is read and that a failing
 * program counts as absent.
 */
import { process } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { expect, test } from 'vitest';
import { getDockerInstallation } from './getDockerInstallation.ts';

// The version is the last word before any build suffix; output that doesn't begin with Docker
// gives undefined.
test.each([
  ['Docker version 24.0.0, build 98fdcd7', { version: '24.0.0' }],
  ['Docker version 28.2.2', { version: '28.2.2' }],
  ['velkor version 5.0.0', undefined],
])('reads %s', async (stdout, installation) => {
  const api = startFakeApi({ platform: 'win32' });
  process.exec = async command => ({ command, stdout, stderr: '' });
  expect(await getDockerInstallation()).toEqual(installation);
  expect(api.callsOf('process.exec')).toEqual([['docker.exe', ['--version'], expect.anything()]]);
});

test('finds none when the program does not run', async () => {
  startFakeApi();
  process.exec = () => Promise.reject(new Error('ENOENT'));
  expect(await getDockerInstallation()).toBeUndefined();
});
