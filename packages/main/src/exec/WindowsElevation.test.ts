/*
 * Checks which variables `forBatchFile` leaves out and how it escapes the others.
 */
import { expect, test } from 'vitest';
import { forBatchFile } from './WindowsElevation.ts';

test('no variable can bring a command of its own into the batch file', () => {
  const env = { PATH: 'C:\\a;%USERPROFILE%', EVIL: 'a\r\nformat c:', 'ProgramFiles(x86)': 'C:\\b', _ok1: '' };
  // An empty value is no reason to drop a variable.
  expect(forBatchFile(env)).toEqual({ PATH: 'C:\\a;%%USERPROFILE%%', _ok1: '' });
});
