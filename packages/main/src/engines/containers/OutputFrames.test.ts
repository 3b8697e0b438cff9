/*
 * Sends the same five frames through OutputFrames in pieces of several sizes, and checks that both
 * outputs come out whole wherever headers, contents or characters are cut.
 */
import { expect, test } from 'vitest';
import { OutputFrames } from './OutputFrames.ts';

function frame(kind: number, content: string): Buffer {
  const header = Buffer.alloc(8);
  header[0] = kind;
  header.writeUInt32BE(Buffer.byteLength(content), 4);
  return Buffer.concat([header, Buffer.from(content)]);
}

const stream = Buffer.concat([
  frame(1, 'one\n'),
  frame(1, ''),
  frame(1, 'two\n'),
  frame(2, 'oh\n'),
  frame(1, 'é\n'),
]);

test.each([1, 3, 8, 13, stream.length])('frames come apart in pieces of %i bytes, too', size => {
  const pieces: string[] = [];
  const output = { stdout: Buffer.alloc(0), stderr: Buffer.alloc(0) };
  const frames = new OutputFrames((kind, content) => {
    pieces.push(kind);
    output[kind] = Buffer.concat([output[kind], content]);
  });
  for (let start = 0; start < stream.length; start += size) {
    frames.write(Buffer.from(stream.subarray(start, start + size)));
  }
  expect(output.stdout.toString()).toBe('one\ntwo\né\n');
  expect(output.stderr.toString()).toBe('oh\n');
  // In one chunk, the first three frames come as one piece, the empty one among them, because what
  // precedes each ends its line.
  if (size === stream.length) expect(pieces).toEqual(['stdout', 'stderr', 'stdout']);
});
