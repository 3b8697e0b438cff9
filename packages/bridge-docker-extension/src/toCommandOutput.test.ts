/*
 * Checks how a command's output is split and parsed, including quoted and empty output.
 */
import { expect, test } from 'vitest';
import { toCommandOutput } from './toCommandOutput.ts';

const outputOf = (stdout: string) => toCommandOutput({ cmd: 'ps', stdout, stderr: '', code: 0 });

test('reads the output as lines and as JSON, which may still have the quotes that were meant for a shell', () => {
  expect(outputOf('{"a":1}\n\n"{"a":2}"\n').parseJsonLines()).toEqual([{ a: 1 }, { a: 2 }]);
  // The line break inside the quotes stays, and JSON takes it as plain white space.
  expect(outputOf('"[1,\n2]"\n').parseJsonObject()).toEqual([1, 2]);
  expect(outputOf('a\nb').lines()).toEqual(['a', 'b']);
  expect([outputOf('').lines(), outputOf('').parseJsonObject()]).toEqual([[], undefined]);
});
