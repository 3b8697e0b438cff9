/*
 * Checks to which `FROM` line a stage leads back, and when its platform counts as foreign.
 */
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

test.each([
  ['linux/amd64', undefined],
  ['$BUILDPLATFORM', undefined],
  ['$TARGETPLATFORM', 'linux/amd64'],
  ['linux/$TARGETARCH', 'linux/amd64'],
])('a Containerfile may itself ask for %s', async (platform, foreign) => {
  const containerfile = `FROM --platform=${platform} base AS app\nFROM app`;
  expect(await findForeignBase(containerfile, undefined, [], 'linux/amd64')).toBe(foreign);
});
