/*
 * Tests the lock between real processes, since it has to end with its holder and messages have to
 * cross a socket. Each child prints whether it was granted the lock, and a holder then prints what
 * later starts hand over. The tests read these lines in order, and wait for a holder's first line
 * before they start a rival.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { chmodSync, mkdtempSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { FileInstanceLock } from './FileInstanceLock.ts';

/**
 * With `--eval` there is no script path in the arguments: the module is at 1, the folder at 2, and
 * the start's own arguments follow from 3. The timer keeps a holder alive, because the lock's
 * server is unreferenced and would let the process end.
 */
const program = `
  const { FileInstanceLock } = await import(process.argv[1]);
  const lock = new FileInstanceLock(process.argv[2]);
  lock.on('second-instance', start => console.log(JSON.stringify(start)));
  const granted = await lock.request({ argv: process.argv.slice(3) });
  console.log(granted ? 'granted' : 'refused');
  if (granted) setInterval(() => {}, 1000);
`;

let folder: string;
const started: ChildProcess[] = [];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'velkor-lock-'));
});

afterEach(() => {
  // Emptying the list while killing keeps the next test from meeting these children again.
  for (const child of started.splice(0)) child.kill('SIGKILL');
  rmSync(folder, { recursive: true, force: true });
});

/** Starts a process that asks for the lock; `line` answers what it prints next. */
function start(lockFolder: string, ...args: string[]) {
  const module = join(import.meta.dirname, 'FileInstanceLock.ts');
  const child = spawn(
    process.execPath,
    ['--input-type=module', '--eval', program, module, lockFolder, ...args],
    {
      stdio: ['ignore', 'pipe', 'inherit'],
    },
  );
  started.push(child);
  // One iterator serves all calls of `line`, so each call takes the next line and none is read
  // twice.
  const lines = createInterface({ input: child.stdout })[Symbol.asyncIterator]();
  return { child, line: async () => (await lines.next()).value };
}

test.each([
  ['a short folder', 'data'],
  ['a folder whose socket path is too long for the system', 'x'.repeat(150)],
])('a second start is refused and the first hears of it: %s', async (_case, name) => {
  const first = start(join(folder, name));
  expect(await first.line()).toBe('granted');

  // The umlaut takes two bytes, which shows that the text crosses the socket as UTF-8.
  const second = start(join(folder, name), '--minimize', 'ä');

  expect(await second.line()).toBe('refused');
  expect(JSON.parse(String(await first.line()))).toEqual({ argv: ['--minimize', 'ä'] });
});

test('a second start is refused also where a connection ends in both directions at once, as on Windows', async () => {
  const first = start(folder);
  expect(await first.line()).toBe('granted');
  const [path, holder] = [join(folder, 'instance.sock'), join(folder, 'holder.sock')];
  // The holder goes on listening under the new name, which leaves the old path free for a relay
  // that stands between it and later starts.
  renameSync(path, holder);
  const pipe = createServer({ allowHalfOpen: true }, near => {
    const far = connect(holder);
    const end = (): void => {
      // Whichever side ends first, both are closed, after what is already queued has been written.
      near.destroySoon();
      far.destroySoon();
    };
    // Without `end: false` the pipe would itself end the other side, in one direction only.
    near.on('error', end).on('end', end).pipe(far, { end: false });
    far.on('error', end).on('end', end).pipe(near, { end: false });
  }).listen(path);
  onTestFinished(() => void pipe.close());

  expect(await start(folder, '--minimize').line()).toBe('refused');
  expect(JSON.parse(String(await first.line()))).toEqual({ argv: ['--minimize'] });
});

test('a killed process leaves nothing that refuses the next start', async () => {
  const killed = start(folder);
  expect(await killed.line()).toBe('granted');
  killed.child.kill('SIGKILL');
  // The system frees the lock when the process is gone, not when the signal is sent.
  await new Promise(resolve => killed.child.once('exit', resolve));

  const next = start(folder);
  expect(await next.line()).toBe('granted');
  expect(await start(folder).line()).toBe('refused');
});

test('no other user can take the lock, also in a folder that was open to all', async () => {
  chmodSync(folder, 0o755);
  expect(await start(folder).line()).toBe('granted');
  // The mask keeps the rights of group and others: 0o755 would leave 0o055, while 0o700 leaves 0.
  expect(statSync(folder).mode & 0o077).toBe(0);
});

test('a holder that has let go is no obstacle, and hears of nothing', async () => {
  const heard = vi.fn();
  const ending = new FileInstanceLock(folder).on('second-instance', heard);
  expect(await ending.request({})).toBe(true);
  ending.release();
  const next = start(folder);
  expect(await next.line()).toBe('granted');
  // A second release, now that another process holds the lock, must not take it from that one.
  ending.release();
  expect(await start(folder).line()).toBe('refused');
  expect(heard).not.toHaveBeenCalled();
});

test.each([
  ['', ''],
  [', although the file is damaged', 'x'.repeat(2000)],
])('of many starts at once, one is granted%s', async (_case, text) => {
  // An empty file counts as a new database; 2000 letters are none, so the lock empties the file
  // and opens it again.
  writeFileSync(join(folder, 'instance.lock'), text);
  const answers = await Promise.all(Array.from({ length: 6 }, () => start(folder).line()));
  expect(answers.filter(answer => answer === 'granted')).toHaveLength(1);
});
