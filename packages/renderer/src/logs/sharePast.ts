/** A line that a log had when it was opened. */
export interface PastLine {
  time: string;
  text: string;
  /** How many rows of the view it takes. */
  rows: number;
}

/**
 * Chooses what a view shows of the past of several logs, in the order of time. Each log gets the same share of the rows, and what
 * others leave of theirs: the newest lines of all could be those of a single chatty one.
 */
export function sharePast(logs: readonly (readonly PastLine[])[], rows: number): PastLine[] {
  let free = rows;
  return logs
    .toSorted((one, other) => countRows(one) - countRows(other))
    .flatMap((lines, index) => {
      const last = takeLast(lines, free / (logs.length - index));
      free -= countRows(last);
      return last;
    })
    .sort((one, other) => Number(one.time > other.time) - Number(one.time < other.time));
}

function countRows(lines: readonly PastLine[]): number {
  return lines.reduce((sum, { rows }) => sum + rows, 0);
}

function takeLast(lines: readonly PastLine[], rows: number): readonly PastLine[] {
  let free = rows;
  const tooOld = lines.findLastIndex(line => {
    free -= line.rows;
    return free < 0;
  });
  return lines.slice(tooOld + 1);
}
