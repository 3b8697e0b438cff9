/*
 * Checks that withoutObjects cuts a whole object and the colon before it out of a cluster's
 * message, and leaves the message as it is where an object is never closed.
 */
import { expect, test } from 'vitest';
import { withoutObjects } from './withoutObjects.ts';

/**
 * The quoted text holds an escaped quote, a brace and a colon, none of which may end the object.
 */
const template =
  'core.PodTemplateSpec{Env:[]core.EnvVar{core.EnvVar{Name:"A", Value:"\\"}: b"}}, Grace:(*int64)(0xc0)}';

test.each([
  [`spec: Invalid value: ${template}: field is immutable`, 'spec: Invalid value: field is immutable'],
  ['spec: Invalid value: {"a":{"b":"}: \\""}}: no', 'spec: Invalid value: no'],
  ['[]: Invalid value: map[string]interface {}{"a":1}: x is required', '[]: Invalid value: x is required'],
  [
    `[a: Duplicate value: ${template}, b: Invalid value: 5: no]`,
    '[a: Duplicate value, b: Invalid value: 5: no]',
  ],
  [`a: Duplicate value: ${template}`, 'a: Duplicate value'],
  ...[
    'name: Invalid value: "{a}": must consist of [a-z]{1,63}',
    'kind: Unsupported value: "x": supported values: "a", "b"',
    'hook denied the request: {"reason": "no"}',
    'spec: Invalid value: core.Cut{Off:"',
  ].map(message => [message, message]),
])('leaves out only whole objects: %s', (message, shown) => {
  expect(withoutObjects(message)).toBe(shown);
});

test.each(['{', '"', '\\', '\\"', '{"\\', 'Invalid value: {', '": '])(
  'is soon done with a million of %s',
  piece => {
    // With its brace left open, the first value reaches to the end of the text, so later labels
    // are skipped instead of being read again.
    const message = `a: Invalid value: {${piece.repeat(1_000_000)}`;
    expect(withoutObjects(message) === message).toBe(true);
  },
);
