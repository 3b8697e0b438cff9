/*
 * Builds a small program with `compactCode`, runs it in a process of its own, and compares its
 * output and the stack of its error with the sources.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { build } from 'vite';
import { expect, onTestFinished, test } from 'vitest';
import { compactCode } from './compactCode.ts';

test('compact code means the same, and stacks of its errors name the lines and functions of the sources', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'compact-code-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // The non-ASCII text shares its line with another statement, and its escapes lengthen the built
  // code ahead of the loop, so the map's columns have to move along.
  await writeFile(
    join(folder, 'start.ts'),
    `import { pull } from './pull.ts';

export function start(): void {
  const names = ['a', 'b']; console.log('naïve → 🚀');
  for (const name of names) if (name === 'b') pull(name);
}
start();
`,
  );
  await writeFile(
    join(folder, 'pull.ts'),
    `interface Left { out: string }

export function pull(image: string): void {
  // Also left out.
  if (image.length === 0) return;
  const text = image.toUpperCase(); throw new Error(text);
}
`,
  );
  await build({
    root: folder,
    logLevel: 'error',
    plugins: [compactCode()],
    build: { ssr: 'start.ts', sourcemap: true, rolldownOptions: { output: { entryFileNames: 'start.mjs' } } },
  });

  const program = promisify(execFile)(process.execPath, [
    '--enable-source-maps',
    join(folder, 'dist', 'start.mjs'),
  ]);

  // The uncaught error ends the process with a failure code, so the promise rejects with an error
  // that carries both outputs.
  await expect(program).rejects.toMatchObject({
    stdout: 'naïve → 🚀\n',
    stderr: expect.stringMatching(
      /Error: B\n +at pull \(.*pull\.ts:6:\d+\)\n +at start \(.*start\.ts:5:\d+\)/,
    ),
  });
});
