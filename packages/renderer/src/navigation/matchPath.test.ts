/*
 * Each row holds a pattern, a path, the expected parameters and what is left for inner routes; a
 * row without parameters expects no match.
 */
import { expect, test } from 'vitest';
import { matchPath } from './matchPath.ts';

test.each([
  ['/', '', {}, ''],
  ['/', '/', {}, ''],
  ['/', '/containers', undefined],
  ['/pods', '/pods/', {}, ''],
  ['/pods', '/pods/velkor', undefined],
  ['/pods', '/podsish', undefined],
  ['/containers/*', '/containers', {}, ''],
  ['/containers/*', '/containers/', {}, ''],
  ['/containers/*', '/containers/7/logs', {}, '/7/logs'],
  ['/*', '', {}, ''],
  [
    '/:id/:engineId',
    '/sha256:7/docker.Docker%20Desktop',
    { id: 'sha256:7', engineId: 'docker.Docker Desktop' },
    '',
  ],
  ['/:id/:engineId', '/sha256:7', undefined],
  ['/:id/run/*', '/7/run/basic', { id: '7' }, '/basic'],
])('%j for %j', (pattern, path, params, rest?: string) => {
  // For a match only params and rest are compared, not the matched part.
  expect(matchPath(pattern, path)).toEqual(params && expect.objectContaining({ params, rest }));
});
