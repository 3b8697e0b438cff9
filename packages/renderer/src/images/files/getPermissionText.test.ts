/*
 * Checks the special bits with and without the execution bit beneath them, and that a symlink
 * starts with a dash as a file does.
 */
import { expect, test } from 'vitest';
import { getPermissionText } from './getPermissionText.ts';

test.each([
  ['file', 0o4755, '-rwsr-xr-x'],
  ['file', 0o6644, '-rwSr-Sr--'],
  ['file', 0o2070, '----rws---'],
  ['directory', 0o1777, 'drwxrwxrwt'],
  ['directory', 0o1776, 'drwxrwxrwt'],
  ['symlink', 0o751, '-rwxr-x--x'],
] as const)('a %s with the mode %o is %s', (type, mode, text) => {
  expect(getPermissionText({ type, mode })).toBe(text);
});
