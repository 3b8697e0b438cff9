/*
 * Runs the tag check on names with and without a tag, a port or a digest, against a faked list of
 * tags.
 */
import '../../testing/fakePage.ts';
import { expect, test } from 'vitest';
import { page } from '../../testing/fakePage.ts';
import { checkImageTag } from './checkImageTag.ts';

// The colon of a port must not pass for that of a tag: `localhost:5000/app` is still looked up as
// `latest`, even where a tag `5000/app` exists. A digest counts as found whatever the list holds.
test.each([
  ['app', ['latest'], true, ''],
  ['app', ['1'], false, '"latest" tag not found'],
  ['app:1', ['1'], true, ''],
  ['app:2', ['1'], false, ''],
  ['localhost:5000/app', ['latest'], true, ''],
  ['localhost:5000/app', ['5000/app'], false, '"latest" tag not found'],
  ['localhost:5000/app:1', ['1'], true, ''],
  ['app@sha256:123', ['1'], true, ''],
  ['app', undefined, false, ''],
])('%s is looked for among the tags %s', async (name, tags, isFound, warning) => {
  page.answer({
    listImageTagsInRegistry: async () => {
      if (!tags) throw new Error('The registry does not answer');
      return tags;
    },
  });
  const check = await checkImageTag(name);
  expect(check.isFound).toBe(isFound);
  // The table gives just the beginning of the longer warning.
  expect(check.warning).toMatch(new RegExp(`^${warning}`));
});
