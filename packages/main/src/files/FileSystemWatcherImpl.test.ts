/*
 * Tries the watcher on real temporary folders, through the monitoring that makes and ends it. A
 * helper collects the events in one list, with paths relative to the temporary folder, and returns
 * once the watcher is ready; tests then change files and wait until the list is as expected.
 * Because events arrive late and quick changes may be merged, the tests poll for results and pause
 * between steps that have to be told apart.
 */
import { readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { appendFile, mkdir, rename, rm, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { FileSystemMonitoring } from './FileSystemMonitoring.ts';

/** Watches the path, and answers with what has been reported so far: `+` created, `~` changed, `-` deleted. */
async function watchPath(folder: string, ...names: string[]) {
  const monitoring = new FileSystemMonitoring();
  onTestFinished(() => monitoring.asyncDispose());
  const watcher = monitoring.createFileSystemWatcher(join(folder, ...names), path =>
    path.endsWith('ignored'),
  );
  const events: string[] = [];
  watcher.onDidCreate(uri => events.push(`+${uri.fsPath.slice(folder.length)}`));
  watcher.onDidChange(uri => events.push(`~${uri.fsPath.slice(folder.length)}`));
  watcher.onDidDelete(uri => events.push(`-${uri.fsPath.slice(folder.length)}`));
  await new Promise<void>(resolve => watcher.onReady(resolve));
  return {
    events,
    monitoring,
    // Compares the whole list on each try, so an event too many, or in the wrong order, fails as a
    // missing one does.
    reported: (expected: string[]) => vi.waitFor(() => expect(events).toEqual(expected)),
  };
}

/**
 * Renames a finished file over the path, so that another file takes its place without the path
 * being deleted first.
 */
async function replaceFile(path: string): Promise<void> {
  await writeFile(`${path}.tmp`, 'replaced');
  await rename(`${path}.tmp`, path);
}

/** Changes that follow each other faster than this are reported as one. */
const pause = () => new Promise(resolve => setTimeout(resolve, 150));

test('follows a file through changes, replacements, deletion and return', async () => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'config');
  await writeFile(path, 'first');
  const { events, reported } = await watchPath(folder, 'config');

  await appendFile(path, 'more');
  await reported(['~/config']);
  await pause();
  await replaceFile(path);
  await reported(['~/config', '~/config']);
  await pause();
  await rm(path);
  await reported(['~/config', '~/config', '-/config']);
  // A neighbour in the same folder, which must not show up among the events.
  await writeFile(join(folder, 'other'), '');
  await writeFile(path, 'back');
  // Written slowly, its content is told of as a change.
  await vi.waitFor(() =>
    expect(events.slice(0, 4)).toEqual(['~/config', '~/config', '-/config', '+/config']),
  );
});

test('tells of what is written right after a change that it has told of', async () => {
  const path = join(await createTemporaryFolder(), 'config');
  await writeFile(path, 'first');
  const monitoring = new FileSystemMonitoring();
  onTestFinished(() => monitoring.asyncDispose());
  const watcher = monitoring.createFileSystemWatcher(path);
  await new Promise<void>(resolve => watcher.onReady(resolve));
  const read: string[] = [];
  watcher.onDidChange(() => {
    read.push(readFileSync(path, 'utf-8'));
    // Writes only once, or each report would cause the next. The write falls into the handling of
    // the first report, where a watcher that merges changes too eagerly would lose it.
    if (read.length === 1) writeFileSync(path, 'whole');
  });
  // Many programs empty a file before they write it anew.
  writeFileSync(path, '');
  await vi.waitFor(() => expect(read.at(-1)).toBe('whole'));
});

test('tells of what changes while it starts, and of nothing that was there before', async () => {
  const folder = await createTemporaryFolder();
  for (const name of ['old', 'changed']) await writeFile(join(folder, name), 'first');
  // Not awaited yet: watchPath runs up to its wait for readiness, so the watcher has already taken
  // its starting time when the file is touched below.
  const watching = watchPath(folder);
  // The watcher has no turn to look before this is done.
  const later = new Date(Date.now() + 1000);
  // A second ahead is later than the watcher's start, while the times of the file old are not.
  utimesSync(join(folder, 'changed'), later, later);
  const { reported } = await watching;
  await reported(['~/changed']);
});

test.each([
  ['at once', 0],
  ['one after the other', 150],
])('waits for folders that do not exist yet and appear %s', async (_case, delay) => {
  const folder = await createTemporaryFolder();
  // Two further watchers are nested here: one waits for x, on whose arrival the one for x/y
  // starts, and after that the one for config. Their events stay inside, so only the file is
  // reported.
  const { reported } = await watchPath(folder, 'x', 'y', 'config');
  for (const name of ['x', 'x/y']) {
    await mkdir(join(folder, name));
    if (delay) await new Promise(resolve => setTimeout(resolve, delay));
  }
  await writeFile(join(folder, 'x/y/config'), '');
  await reported(['+/x/y/config']);
});

test('notices a new folder below a symbolic link', async () => {
  const folder = await createTemporaryFolder();
  await mkdir(join(folder, 'data'));
  await symlink(join(folder, 'data'), join(folder, 'home'));
  // The link counts as a folder, so the wait is for .kube alone, and the reported path keeps the
  // link's name, home, instead of data.
  const { reported } = await watchPath(folder, 'home', '.kube', 'config');
  await mkdir(join(folder, 'home', '.kube'));
  await writeFile(join(folder, 'home', '.kube', 'config'), '');
  await reported(['+/home/.kube/config']);
});

test('tells of what happens in a folder, but not that folders are gone', async () => {
  const folder = await createTemporaryFolder();
  await mkdir(join(folder, 'watched', 'old'), { recursive: true });
  await writeFile(join(folder, 'watched', 'file'), '');
  await mkdir(join(folder, 'watched', 'ignored'));
  const { reported, events, monitoring } = await watchPath(folder, 'watched');

  await writeFile(join(folder, 'watched', 'ignored', 'file'), '');
  await mkdir(join(folder, 'watched', 'new'));
  await reported(['+/watched/new']);
  await rm(join(folder, 'watched', 'old'), { recursive: true });
  await rm(join(folder, 'watched', 'file'));
  // The list has no entry for the folder old, which was deleted before the file, nor for the file
  // written in ignored.
  await reported(['+/watched/new', '-/watched/file']);

  await monitoring.asyncDispose();
  await writeFile(join(folder, 'watched', 'late'), '');
  // Gives a late event the time to arrive before the count is taken.
  await pause();
  expect(events).toHaveLength(2);
});
