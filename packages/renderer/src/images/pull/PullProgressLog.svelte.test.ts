/*
 * Writes pull reports into a real terminal of 5 rows and 24 columns and reads back its whole
 * buffer, including the rows that have scrolled out at the top. This shows that a layer's news
 * lands on its own line even after others have scrolled past.
 */
import { Terminal } from '@xterm/xterm';
import { expect, test } from 'vitest';
import { PullProgressLog } from './PullProgressLog.ts';

function read({ buffer: { active } }: Terminal): string[] {
  return Array.from(
    { length: active.length },
    (_, row) => active.getLine(row)?.translateToString(true) ?? '',
  );
}

test('each layer keeps its line, also in a terminal that is too low and too narrow for all', async () => {
  const log = new PullProgressLog();
  const terminal = new Terminal({ cols: 24, rows: 5 });
  log.writePullProgress({ status: 'Pulling from app', id: 'latest' });
  // The terminal comes a moment later than the first reports.
  const hide = log.show(terminal);
  for (const id of ['a', 'b', 'c', 'd', 'e']) log.writePullProgress({ status: 'Waiting', id });
  // By now two lines have scrolled away, so layer c, the fourth line, is redrawn in row 2; 1 of 3
  // is rounded to 33%.
  log.writePullProgress({ status: 'Downloading', id: 'c', progressDetail: { current: 1, total: 3 } });
  // Too long for 24 columns: with wrapping off, the last column is overwritten until the final `B`
  // stays.
  log.writePullProgress({ status: 'Downloading', id: 'd', progress: '[==========>          ] 1MB/2MB' });
  log.writePullProgress({ status: 'Downloading', id: 'e', progressDetail: { current: 0, total: 100 } });
  // An error has no layer, so its two lines are appended and scroll the terminal twice more.
  log.writePullProgress({ error: 'no space\nleft' });
  log.writePullProgress({ status: 'Pull complete', id: 'e' });
  const layers = ['latest: Pulling from app', 'a: Waiting', 'b: Waiting', 'c: Downloading 33%'];
  await expect
    .poll(() => read(terminal))
    .toEqual([...layers, 'd: Downloading [=======B', 'e: Pull complete', 'no space', 'left', '']);

  log.clear();
  log.writePullProgress({ status: 'Again' });
  await expect.poll(() => read(terminal)).toEqual(['Again', '', '', '', '']);
  hide();
});
