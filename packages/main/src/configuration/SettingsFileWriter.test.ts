/*
 * Checks `SettingsFileWriter` on real files: what a write contains, who may read the file, what
 * happens after a failure, and whether the file is whole at every moment it is looked at. Writes
 * are made to fail by putting a folder where the file belongs, and can succeed again once it is
 * removed. The last test runs the writer in a process of its own, since only that can be killed in
 * the middle of a write.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmod, mkdir, readdir, readFile, readlink, rmdir, stat, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { SettingsFileWriter } from './SettingsFileWriter.ts';

test('each write holds the state at its start and is readable by the owner only', async () => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'settings.json');
  await writeFile(path, 'old');
  // Starts out readable by everybody, to show that a write doesn't keep the old mode.
  await chmod(path, 0o644);

  let state = 'first';
  const content = vi.fn(() => state);
  const writer = new SettingsFileWriter(path, content);
  writer.schedule();
  writer.schedule();
  // Both writes are still queued here, as they start from a promise's `then`. So both ask for the
  // content after this change, and neither sees `first`.
  state = 'second';
  await writer.flush();

  expect(await readFile(path, 'utf-8')).toBe('second');
  expect(content).toHaveBeenCalledTimes(2);
  expect((await stat(path)).mode & 0o777).toBe(0o600);
  // No temporary file is left beside the settings.
  expect(await readdir(folder)).toEqual(['settings.json']);
});

test('a file that a link leads to stays there', async () => {
  const [folder, elsewhere] = [await createTemporaryFolder(), await createTemporaryFolder()];
  const [link, path] = [join(folder, 'settings.json'), join(elsewhere, 'my-settings.json')];
  await writeFile(path, '{}');
  await symlink(path, link);
  const writer = new SettingsFileWriter(link, () => 'content');
  writer.schedule();
  await writer.flush();
  expect(await readFile(path, 'utf-8')).toBe('content');
  expect(await readlink(link)).toBe(path);
});

test('a failed write is reported, leaves nothing behind and keeps no later one from the disk', async () => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'settings.json');
  const reported = vi.spyOn(console, 'error').mockReturnValue();
  const writer = new SettingsFileWriter(path, () => 'content');

  await mkdir(path);
  writer.schedule();
  // `flush` resolves even though the write fails: the failure goes to the log and to `onDidWrite`,
  // so the queue stays usable.
  await writer.flush();
  expect(reported).toHaveBeenCalledWith(`Unable to persist ${path}`, expect.any(Error));
  expect(await readdir(folder)).toEqual(['settings.json']);

  await rmdir(path);
  writer.schedule();
  await writer.flush();
  expect(await readFile(path, 'utf-8')).toBe('content');
});

test.each<[when: string, wait: (writer: SettingsFileWriter) => unknown]>([
  ['a while later', () => vi.advanceTimersByTimeAsync(20_000)],
  ['at the end', writer => writer.asyncDispose()],
])('what could not be written is tried again %s', async (_when, wait) => {
  // Only the timers of the retry are faked; the file operations go on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const path = join(await createTemporaryFolder(), 'settings.json');
  const reported = vi.spyOn(console, 'error').mockReturnValue();
  const writer = new SettingsFileWriter(path, () => 'content');
  const failures: unknown[] = [];
  writer.onDidWrite(({ failure }) => failures.push(failure));
  await mkdir(path);
  writer.schedule();
  await writer.flush();
  await rmdir(path);

  await wait(writer);
  // The timer only schedules the retry, so the write may still be under way when the time has been
  // advanced.
  await writer.flush();
  expect(await readFile(path, 'utf-8')).toBe('content');
  // The first attempt reports its error; the second succeeds and reports an outcome without
  // `failure`.
  expect(failures).toEqual([expect.any(Error), undefined]);
  reported.mockRestore();
});

test('at every moment, and when the process is killed, the file is whole and holds a state that was current', async () => {
  const folder = await createTemporaryFolder();
  // `JSON.stringify` makes the path a quoted literal that can stand in the program's source.
  const fixture = JSON.stringify(join(import.meta.dirname, 'changeSettingsForever.fixture.ts'));
  const program = `import { runnerImport } from 'vite'; await runnerImport(${fixture}, { configFile: false });`;

  // The second process goes on in the same folder, from the file that the first one left when it
  // was killed.
  for (const milliseconds of [70, 150]) {
    const child = spawn(process.execPath, ['--input-type=module', '--eval', program], {
      env: { ...process.env, SETTINGS_FOLDER: folder },
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    });
    onTestFinished(() => void child.kill('SIGKILL'));
    // The fixture sends its message once its registry is open; before that there may be no file to
    // read.
    await once(child, 'message');
    const end = performance.now() + milliseconds;
    while (performance.now() < end) await expectCurrentState(folder);
    // SIGKILL can't be handled, so the process gets no chance to finish or tidy up a write.
    child.kill('SIGKILL');
    await once(child, 'exit');
    await expectCurrentState(folder);
  }
});

/**
 * Reading a half-written file would already fail in `JSON.parse`. Rounds such as 4, 4, 3, 3 pass;
 * 4, 3, 4 aren't in order, and 5, 4, 3 span more than one round, so neither was ever a current
 * state.
 */
async function expectCurrentState(folder: string): Promise<void> {
  const content = await readFile(join(folder, 'settings.json'), 'utf-8');
  const settings: Record<string, [round: number]> = JSON.parse(content);
  const rounds = Object.values(settings).map(([round]) => round);
  // The settings are raised in order, so the first ones are never more than one ahead of the others.
  const [first = 0] = rounds;
  expect(rounds).toEqual([...rounds].sort((a, b) => b - a));
  expect(first - (rounds.at(-1) ?? 0)).toBeLessThanOrEqual(1);
}
