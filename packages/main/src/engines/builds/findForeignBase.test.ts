import { expect, test } from 'vitest';
import { findForeignBase } from './findForeignBase.ts';

const CONTAINERFILE = `FROM tools AS tools
FROM base AS Common
FROM common AS app
COPY --from=tools /tool /
FROM other`;

const warnOf = (line: number): string =>
  `InvalidBaseImagePlatform: Base image x was pulled with platform "linux/amd64", expected "linux/arm64" for current build (line ${line})`;

test.each([
  ['app', 2, 'linux/amd64'],
  ['app', 1, undefined],
  ['app', 5, undefined],
  ['tools', 1, 'linux/amd64'],
  [undefined, 5, 'linux/amd64'],
  [undefined, 2, undefined],
])('an image of the stage %s has a foreign base in line %i: %s', async (target, line, platform) => {
  const warnings = ['StageNameCasing: Stage name should be lowercase (line 2)', warnOf(line)];
  expect(await findForeignBase(CONTAINERFILE, target, warnings)).toBe(platform);
});
