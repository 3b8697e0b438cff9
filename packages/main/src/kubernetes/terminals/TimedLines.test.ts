/*
 * Feeds one TimedLines pieces of a log, before and after a restart, and checks what comes out.
 */
import { expect, test } from 'vitest';
import { TimedLines } from './TimedLines.ts';

test('what the machine of a pod remarks is told once, and the log can go on behind its last line', () => {
  const lines = new TimedLines();
  const first = '2026-01-02T03:04:05.100000000Z one two\n';
  const remark = 'failed to create fsnotify watcher: too many open files';
  expect(lines.take(first + remark) + lines.take('\n')).toBe(`one two\n${remark}\n`);
  expect(lines.last).toBe('2026-01-02T03:04:05.100000000Z');
  lines.restart();
  const next = '2026-01-02T03:04:06.100000000Z \n';
  // The known time and the repeated remark are dropped, so only the new line's empty text is left.
  expect(lines.take(first + next + remark) + lines.take('\n')).toBe('\n');
});
