/*
 * Covers a reader that joins late, one that leaves, and one that comes after lines were written
 * with nobody reading.
 */
import { expect, test } from 'vitest';
import { BufferedLogger } from './BufferedLogger.ts';

test('each reader gets the log from its beginning', () => {
  const logger = new BufferedLogger();
  // The returned array keeps growing while its handler is set, which is how `first` also gets the
  // line `c`.
  const read = () => {
    const lines: unknown[][] = [];
    const write =
      (level: string) =>
      (...data: unknown[]) =>
        lines.push([level, ...data]);
    logger.setLogHandler({ log: write('log'), warn: write('warn'), error: write('error') });
    return lines;
  };

  logger.log('a', 1);
  logger.warn('b');
  const first = read();
  logger.error('c');
  expect(first).toEqual([
    ['log', 'a', 1],
    ['warn', 'b'],
    ['error', 'c'],
  ]);
  logger.removeLogHandler();
  logger.log('d');
  expect(first).toHaveLength(3);
  expect(read()).toEqual([...first, ['log', 'd']]);
});
