/*
 * Checks how `resolveDeclarativeDefault` turns `env:` and `file:` references into values, using a
 * real home folder and a made-up environment.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { resolveDeclarativeDefault } from './resolveDeclarativeDefault.ts';

test('finds the first variable or file that is there, and leaves other values as they are', async () => {
  const home = await createTemporaryFolder();
  await mkdir(join(home, 'tools', 'bin'), { recursive: true });
  const host = createTestHost({ homeFolder: home, env: { TOKEN: 'secret', EMPTY: '', TOOLS: 'tools' } });
  const bin = join(home, 'tools', 'bin');

  // Each pair holds a value and what it resolves to. An empty variable counts as unset, on its own
  // and inside a path. In a list the first reference that resolves wins, but a list with a plain
  // entry such as `plain` comes back unchanged, as does an empty one.
  const cases: [value: unknown, resolved: unknown][] = [
    ['env:TOKEN', 'secret'],
    ['env:EMPTY', undefined],
    ['env:', undefined],
    ['file:~', home],
    ['file:~/tools/bin', bin],
    ['file:~\\tools/bin', bin],
    ['file:~/$TOOLS/bin', bin],
    ['file:~/tools/$EMPTY', undefined],
    ['file:~/tools/$MISSING', undefined],
    ['file:~/missing', undefined],
    ['file:~other', undefined],
    ['file:', undefined],
    [['env:MISSING', 'file:~/missing', 'file:~/tools/bin', 'env:TOKEN'], bin],
    [['env:MISSING'], undefined],
    [
      ['env:TOKEN', 'plain'],
      ['env:TOKEN', 'plain'],
    ],
    [[], []],
    ['environment', 'environment'],
    [{ 'env:TOKEN': 1 }, { 'env:TOKEN': 1 }],
  ];
  // The inputs are compared along with the results, so a failure shows which value it belongs to.
  expect(cases.map(([value]) => [value, resolveDeclarativeDefault(value, host)])).toEqual(cases);
});
