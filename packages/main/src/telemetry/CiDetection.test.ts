/*
 * Pins what counts as a build service: empty, "0" and "false" in whatever case count as unset,
 * while other values, even "no", count as set.
 */
import { expect, test } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { CiDetection } from './CiDetection.ts';

test.each([
  [{}, false],
  [{ HOME: '/home/u' }, false],
  [{ CI: 'False', DRONE: '0', TRAVIS: '' }, false],
  [{ CI: 'no' }, true],
  [{ CI: 'false', JENKINS_URL: 'https://ci.example.com' }, true],
])('tells of the environment %j that it is one of a build service: %s', (env, expected) => {
  expect(new CiDetection(createTestHost({ env })).isCIEnvironment()).toBe(expected);
});
