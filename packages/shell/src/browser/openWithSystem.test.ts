/*
 * Puts a shell script named `xdg-open` first on the path, so that the tests see what
 * `openWithSystem` hands over without opening anything.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openWithSystem } from './openWithSystem.ts';

let folder: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'velkor-open-'));
  // Writes its first argument to a file, or ends with code 3 if that contains "refused".
  const opener = `#!/bin/sh\ncase "$1" in *refused*) exit 3;; esac\necho "$1" > ${join(folder, 'opened')}`;
  writeFileSync(join(folder, 'xdg-open'), opener);
  chmodSync(join(folder, 'xdg-open'), 0o755);
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`);
});

afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true, force: true });
});

test('an address is given to the program of the desktop', async () => {
  await openWithSystem('https://example.com/a?b=c d', 'linux');
  // Parsing the address has encoded the space; the line break comes from `echo`.
  expect(readFileSync(join(folder, 'opened'), 'utf-8')).toBe('https://example.com/a?b=c%20d\n');
});

test('what is no address, or what the program refuses, rejects', async () => {
  // This is no URL, so parsing throws before a program is started.
  await expect(openWithSystem('--help', 'linux')).rejects.toThrow();
  await expect(openWithSystem('https://refused.example/', 'linux')).rejects.toThrow(
    /refused\.example.*code 3/,
  );
});
