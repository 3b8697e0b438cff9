/** A line that a log had when it was opened. */
export interface PastLine {
  time: string;
  text: string;
  /** How many rows of the view it takes. */
  rows: number;
}

/**
 * Chooses what a view shows of the past of several logs, in the order of time. The minor ones get the rows that the others leave.
 */
export function sharePast(
  logs: readonly (readonly PastLine[])[],
  minor: readonly (readonly PastLine[])[],
  rows: number,
): PastLine[] {
  // The other half is for what comes next: the first lines of a chatty log would push out what a quiet one has told.
  const past = share(logs, logs.length > 1 ? rows / 2 : rows);
  return [...past, ...share(minor, rows - countRows(past))].sort(
    (one, other) => Number(one.time > other.time) - Number(one.time < other.time),
  );
}

/**
 * Each log gets the same share of the rows, and what others leave of theirs: the newest lines of all could be those of a single
 * chatty one.
 */
function share(logs: readonly (readonly PastLine[])[], rows: number): PastLine[] {
  let free = rows;
  return logs
    .toSorted((one, other) => countRows(one) - countRows(other))
    .flatMap((lines, index) => {
      const last = takeLast(lines, free / (logs.length - index));
      free -= countRows(last);
      return last;
    });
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
