/*
 * Checks the found changes both as exact positions and by applying them to the former text.
 */
import { expect, test } from 'vitest';
import { findChanges } from './findChanges.ts';

/**
 * Applies the last change first: positions count in the former text, and an earlier change would
 * shift those after it.
 */
function change(text: string, newText: string): string {
  return findChanges(text, newText)
    .reverse()
    .reduce((changed, { from, to, insert }) => changed.slice(0, from) + insert + changed.slice(to), text);
}

// The repeated "ready: true" lines can't serve as anchors, yet they stay out of the second change
// because its common beginning is cut off.
test('the changes of a text leave alone what lies between them', () => {
  const text = 'version: 1\nimage: web\nready: true\nready: true\nphase: Pending';
  const newText = 'version: 12\nimage: web\nready: true\nready: true\nready: false\nphase: Running\n';
  expect(findChanges(text, newText)).toEqual([
    { from: 10, to: 10, insert: '2' },
    { from: 46, to: 60, insert: 'ready: false\nphase: Running\n' },
  ]);
});

test('the changes make the new text of the former one, whatever was moved, repeated or taken away', () => {
  const texts = [
    '',
    '\n',
    'a',
    'a\n',
    'a\nb\nc',
    'c\nb\na',
    'b\nb\na\n',
    'x\na\nx\nb',
    'a\n\nb\n\nc\n',
    'b\r\nc',
  ];
  for (const text of texts) for (const newText of texts) expect(change(text, newText)).toBe(newText);
});
