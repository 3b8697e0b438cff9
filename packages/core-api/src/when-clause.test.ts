/*
 * Passes when-clauses as texts to `deserialize`. The first table evaluates them against one shared
 * set of values, the second lists texts that yield no clause at all.
 */
import { expect, test } from 'vitest';
import { ContextValues } from './context-values.ts';
import { deserialize } from './when-clause.ts';

/**
 * `io.x-k8s.kind.cluster` is an entry of `labels` but no key here, so `in` has to look for the
 * text itself, while `image` is looked up first and gives `sha256:1`.
 */
const context = new ContextValues({
  on: true,
  off: false,
  'tool.isInstalled': true,
  'publisher.tool.onboarding.status': 'warnings',
  'containerItem:engineType': 'docker',
  connectionType: 'velkor',
  image: 'sha256:1',
  pushing: ['sha256:1'],
  labels: ['io.x-k8s.kind.cluster'],
  count: 2,
});

test.each([
  ['on', true],
  ['missing', false],
  ['!missing', true],
  ['!containerItem:engineType', false],
  ['false', false],
  ['true && !false', true],
  ['on && tool.isInstalled', true],
  ['on || off && off', true],
  ['(on || off) && off', false],
  ['!(on && off)', true],
  ['(isMac || isWindows) && on', false],
  ['isLinux', true],
  ['publisher.tool.onboarding.status == warnings', true],
  ['containerItem:engineType==docker', true],
  ['containerItem:engineType != docker', false],
  ["connectionType === 'velkor' && connectionType !== 'docker'", true],
  ['connectionType === "vel kor"', false],
  ['on == true && off == false && missing == false', true],
  ['missing == undefined', false],
  ['count == 2', true],
  ['count > 1 && count >= 2 && count<3 && count <= 2', true],
  ['count > 2 || count < 2 || missing > 0 || missing <= 0', false],
  ['image in pushing', true],
  ['io.x-k8s.kind.cluster in labels', true],
  ['missing in labels', false],
  ['on in connectionType', false],
])('%s is %s', (text, holds) => {
  // The platform is passed in, so `isLinux` holds and `isMac` doesn't, whichever machine runs the
  // tests.
  expect(deserialize(text, 'Linux x86_64')?.evaluate(context)).toBe(holds);
});

test.each([
  '',
  '  ',
  '&& on',
  'on &&',
  'on off',
  '(on',
  '( on off',
  '!(on &&) on',
  'on)',
  'on = off',
  'on & off',
  "on == 'a",
  "'on'",
  '!on == true',
  '()',
])('"%s" is no clause', text => {
  // `on off` leaves a token over, and `!on == true` fails because `!` takes a key or a group, not
  // a comparison.
  expect(deserialize(text)).toBeUndefined();
});
