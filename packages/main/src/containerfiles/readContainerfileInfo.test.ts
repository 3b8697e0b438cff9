/*
 * Checks which stage names are read from a file in a temporary folder.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { readContainerfileInfo } from './readContainerfileInfo.ts';

test('names the stages, and nothing that only looks like one', async () => {
  const path = join(await createTemporaryFolder(), 'Containerfile');
  await writeFile(
    path,
    [
      '# FROM comment AS comment',
      'FROM --platform=$BUILDPLATFORM node:24 AS build',
      'RUN <<EOF',
      'FROM users AS inner',
      'EOF',
      'from busybox \\',
      '  as run-time',
      'FROM busybox',
    ].join('\n'),
  );
  // The comment, the heredoc line and the last, unnamed `FROM` give no target; the lower-case
  // `from` that runs over two lines does.
  expect(await readContainerfileInfo(path)).toEqual({ targets: ['build', 'run-time'] });
});
