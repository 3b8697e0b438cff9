/*
 * Checks which of three pods a search pattern finds, by setting the records and the pattern and
 * reading the derived store.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { PodUtils } from './PodUtils.ts';
import { filtered, podSearchPattern, podsInfos } from './podsInfos.ts';

// With both status words, is:running wins. The unknown is:paused is ignored, while IS:RUNNING in
// capitals is taken as free text, which no pod contains.
test.each([
  ['', 'web-1 web-2 db'],
  ['WEB', 'web-1 web-2'],
  ['web is:stopped', 'web-2'],
  ['is:running', 'web-1 db'],
  ['is:running is:stopped', 'web-1 db'],
  ['is:paused db', 'db'],
  ['IS:RUNNING', ''],
])('"%s" finds %s', (pattern, names) => {
  const pods = { 'web-1': 'Running', 'web-2': 'Exited', db: 'Running' };
  podsInfos.set(
    Object.entries(pods).map(([Name, Status]) =>
      new PodUtils().getPodInfoUI({
        Id: Name,
        Name,
        Status,
        Created: '',
        Containers: [],
        engineId: 'velkor',
        engineName: 'Velkor',
        kind: 'velkor',
      }),
    ),
  );
  podSearchPattern.set(pattern);
  expect(
    get(filtered)
      .map(({ name }) => name)
      .join(' '),
  ).toBe(names);
});
