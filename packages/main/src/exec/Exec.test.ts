/*
 * Runs real programs through `Exec` and checks their output, failures, cancellation, environment
 * and administrator rights. Where a test must not start the real helper, such as `pkexec`, a
 * script of that name in a temporary folder prints the arguments it gets, so `stdout` shows what
 * would have run. The platform comes from the test host, so the branches for Windows and macOS
 * don't need these systems, only `sh`. The elevation on Windows is a mock.
 */
import { execFileSync } from 'node:child_process';
import { chmod, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { RunOptions } from '@velkor-desktop/api';
import { CancellationTokenSource } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import { RunError } from '@velkor-desktop/core-api/run-error';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Host } from '../host/Host.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { Exec } from './Exec.ts';

interface Parts {
  host?: Partial<Host>;
  proxy?: ProxySettings;
  elevated?: { error?: Error; stdout: string; stderr: string };
}

/**
 * A given `host` replaces `env` as a whole, so a test that sets `env` has to bring its own `PATH`.
 * Without `proxy` the proxy service says that it is disabled.
 */
function createExec({ host, proxy, elevated = { stdout: '', stderr: '' } }: Parts = {}) {
  const elevation = { run: vi.fn(async () => elevated) };
  const exec = new Exec(
    { proxy, isEnabled: () => proxy !== undefined },
    createTestHost({ env: { PATH: process.env.PATH }, ...host }),
    elevation,
  );
  return { exec, elevation };
}

const shell = (script: string, options?: RunOptions) => createExec().exec.exec('sh', ['-c', script], options);

/** A program that prints its arguments, a line each, wherever it is called by the given name. */
async function createProgram(name: string): Promise<string> {
  const folder = await createTemporaryFolder();
  await writeFile(join(folder, name), '#!/bin/sh\nprintf "%s\\n" "$@"\n');
  await chmod(join(folder, name), 0o755);
  // The folder comes first, so that the script wins over an installed program of the same name.
  return `${folder}:${process.env.PATH}`;
}

// The leading blank tells the two apart: the logger gets the raw piece, the result is trimmed.
test('gives the trimmed output, and each piece of it at once to the logger', async () => {
  const logger = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const result = await shell('echo " out"; echo err >&2', { logger });
  expect(result).toEqual({ command: 'sh', stdout: 'out', stderr: 'err' });
  expect(logger.log).toHaveBeenCalledWith(' out\n');
  expect(logger.warn).toHaveBeenCalledWith('err\n');
});

// Blank error output adds nothing to the message. A program ended by a signal has no exit code:
// the message says `null`, while `exitCode` becomes 1.
test.each([
  ['exit 2', { exitCode: 2, message: 'Command execution failed with exit code 2' }],
  ['echo " " >&2; exit 2', { message: 'Command execution failed with exit code 2' }],
  ['echo no >&2; exit 3', { message: 'Command execution failed with exit code 3: no', stderr: 'no' }],
  ['kill -9 $$', { exitCode: 1, message: 'Command execution failed with exit code null' }],
])('fails when the program does: %s', async (script, expected) => {
  const error = await shell(script).catch((failure: unknown) => failure);
  expect(error).toBeInstanceOf(RunError);
  expect(error).toMatchObject({ ...expected, name: expected.message, command: 'sh', cancelled: false });
  // A plain `Error` would print name and message, which here is the same text twice.
  expect(String(error)).toBe(expected.message);
});

test('a program that goes on and on leaves its last words', async () => {
  const script = 'for i in 1 2 3; do echo out$i; echo err$i >&2; sleep 0.05; done; exit 2';
  // `out3` and its line break are five characters, so each new line pushes out the one before, and
  // trimming leaves `out3`.
  const run = shell(script, { keptOutput: 5 });
  await expect(run).rejects.toMatchObject({ stdout: 'out3', stderr: 'err3' });
});

// The first failure comes later, as an `error` event of the child. For the second, `spawn` itself
// throws, and `notStarted` makes the error. Callers must not notice the difference.
test.each([
  ['does not exist', 'no-such-program', 'spawn no-such-program ENOENT'],
  ['can be none', 'no\0program', 'without null bytes'],
])('fails in the same way when the program %s', async (_, program, message) => {
  const logger = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const run = createExec().exec.exec(program, [], { logger });
  await expect(run).rejects.toThrow(RunError);
  await expect(run).rejects.toMatchObject({
    exitCode: 1,
    message: expect.stringMatching(`^Failed to execute command: .*${message}`),
  });
  // Each way of failing logs for itself, so a failure that passed through both would show up here
  // twice.
  expect(logger.error).toHaveBeenCalledOnce();
});

test('cancelling ends the program and keeps what it has printed', async () => {
  const source = new CancellationTokenSource();
  // The first output cancels the run. By then the output is already stored, which is why the error
  // still has the process id.
  const logger = { log: () => source.cancel(), warn: vi.fn(), error: vi.fn() };
  // With `exec`, `sleep` takes over the process whose id `$$` has printed. Otherwise the shell
  // would end and `sleep` could live on unseen.
  const run = shell('echo $$; exec sleep 30', { logger, token: source.token });
  const error: unknown = await run.catch((failure: unknown) => failure);
  if (!(error instanceof RunError)) throw new Error('It went on');
  // `killed` is true because the signal is sent before the error is built.
  expect(error).toMatchObject({ name: 'Execution cancelled', cancelled: true, killed: true });
  expect(error.message).toBe('Failed to execute command: Execution cancelled');
  // Signal 0 only asks whether the process exists. The run fails without waiting for the end of
  // the program, so this has to try again until it is gone.
  await vi.waitFor(() => expect(() => process.kill(Number(error.stdout), 0)).toThrow('ESRCH'));
  expect(logger.error).toHaveBeenCalledExactlyOnceWith('Execution cancelled');
});

test('a program that takes no notice of that is ended all the same, a minute later', async () => {
  // Only these two are faked, and before the run starts, so that the timer for the second signal
  // obeys the test.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const source = new CancellationTokenSource();
  let id = 0;
  const log = (text: string): void => {
    id = Number(text);
    source.cancel();
  };
  const logger = { log, warn: vi.fn(), error: vi.fn() };
  // The shell ignores `SIGTERM`, which is what the first `kill` sends, and the loop keeps it
  // alive.
  const script = 'trap "" TERM; echo $$; while :; do sleep 0.1; done';
  await expect(shell(script, { token: source.token, logger })).rejects.toThrow('cancelled');
  // The caller has its error already while the program still runs.
  expect(process.kill(id, 0)).toBe(true);
  // This is the whole of `LONGEST_END`; then comes `SIGKILL`, which no program can ignore.
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitFor(() => expect(() => process.kill(id, 0)).toThrow('ESRCH'));
});

test('cancelling a program that has ended does nothing', async () => {
  const source = new CancellationTokenSource();
  const logger = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };
  await shell('true', { logger, token: source.token });
  // The end of the program has disposed the listener, so nothing is left to hear this.
  source.cancel();
  expect(logger.error).not.toHaveBeenCalled();
});

test('a logger that throws harms nobody', async () => {
  const failures = vi.spyOn(console, 'error').mockReturnValue();
  const fail = () => {
    throw new Error('careless');
  };
  const result = await shell('echo out', { logger: { log: fail, warn: fail, error: fail } });
  expect(result.stdout).toBe('out');
  // One piece of output makes one failed call, which `guardLogger` reports on the console instead
  // of passing it on.
  expect(failures).toHaveBeenCalledOnce();
  failures.mockRestore();
});

test('decodes the output as the caller says, also where a character is split', async () => {
  const folder = await createTemporaryFolder();
  // Each of the six characters takes two bytes. The first five bytes end in the middle of `ö`, and
  // the decoder must hold that half back until the rest arrives after the pause.
  await writeFile(join(folder, 'text'), Buffer.from('größer', 'utf16le'));
  const script = `head -c 5 text; sleep 0.05; tail -c +6 text`;
  await expect(shell(script, { cwd: folder, encoding: 'utf16le' })).resolves.toMatchObject({
    stdout: 'größer',
  });
});

test("the proxy replaces the caller's, but only while there is one", async () => {
  const options = { env: { HTTP_PROXY: 'http://caller', MINE: 'yes' } };
  const print = ['-c', 'echo "$HTTP_PROXY $HTTPS_PROXY $NO_PROXY $MINE"'];
  const { exec } = createExec({ proxy: { httpProxy: 'http://proxy', noProxy: 'local' } });
  // The two blanks surround the empty `HTTPS_PROXY`: an address that isn't set adds no variable.
  // `MINE` shows that the caller's other variables survive.
  await expect(exec.exec('sh', print, options)).resolves.toMatchObject({ stdout: 'http://proxy  local yes' });
  await expect(shell(print[1] ?? '', options)).resolves.toMatchObject({ stdout: 'http://caller   yes' });
});

test('a detached program has no output, and the run ends with it', async () => {
  const folder = await createTemporaryFolder();
  const run = shell('echo out; sleep 0.2; echo done > file', { cwd: folder, detached: true });
  let ended = false;
  run.then(() => {
    ended = true;
  });
  // Well within the 0.2 seconds that the program sleeps, so the run must still be open.
  await delay(50);
  expect(ended).toBe(false);
  await expect(run).resolves.toEqual({ command: 'sh', stdout: '', stderr: '' });
  await expect(readFile(join(folder, 'file'), 'utf8')).resolves.toBe('done\n');
});

test('on Windows, batch files are left to the system’s shell: nothing else runs them', async () => {
  // The folders of Windows' own path come before it, divided by other signs.
  const host = { platform: 'win32', env: { PATH: `:${await createProgram('cmd.exe')}` } } as const;
  const { exec } = createExec({ host });
  // The result names the batch file, not `cmd.exe`. The words after `/c` arrive as one argument,
  // quoted already, so that `&` can't begin a second command.
  await expect(exec.exec('tool.cmd', ['up', 'a&b'])).resolves.toEqual({
    command: 'tool.cmd',
    stdout: '/d\n/c\ntool.cmd up ^"a^&b^"',
    stderr: '',
  });
});

/**
 * Words that a shell would split, expand or run if they were not quoted. The empty one would
 * vanish.
 */
const hostile = ['a b', `"it's"`, '; touch x &', '$(id) `id`', 'back\\slash', '*', 'two\nlines', '', 'Größe'];

test('on Linux a program gets administrator rights, also from inside a Flatpak package', async () => {
  const env = { PATH: await createProgram('pkexec') };
  const { exec } = createExec({ host: { env } });
  await expect(exec.exec('id', ['-u', 'a b'], { isAdmin: true })).resolves.toMatchObject({
    command: 'pkexec',
    stdout: 'id\n-u\na b',
  });

  // An empty folder as the whole `PATH` makes `pkexec` missing, and the error then says how to
  // install it.
  const without = createExec({ host: { env: { PATH: await createTemporaryFolder() } } }).exec;
  await expect(without.exec('id', [], { isAdmin: true })).rejects.toThrow('sudo apt-get install pkexec');

  const flatpak = { PATH: await createProgram('flatpak-spawn'), FLATPAK_ID: 'app' };
  const inside = createExec({ host: { env: flatpak } }).exec;
  const options = { isAdmin: true, env: { DOCKER_HOST: 'unix:///a b' } };
  // `pkexec` stands behind `flatpak-spawn --host`, so it runs on the host. The caller's variables
  // go along as arguments.
  await expect(inside.exec('id', ['-u'], options)).resolves.toMatchObject({
    command: 'flatpak-spawn',
    stdout: '--host\n--env=DOCKER_HOST=unix:///a b\npkexec\nid\n-u',
  });
});

test('on macOS the words reach a program with administrator rights as they are', async () => {
  const env = { PATH: await createProgram('osascript') };
  const { exec } = createExec({ host: { platform: 'darwin', env } });
  const { command, stdout } = await exec.exec('printf', ['%s|', ...hostile], { isAdmin: true });
  expect(command).toBe('osascript');
  // The line is quoted twice, for the shell and then for AppleScript. This takes it out of the
  // script, with the `s` flag because one word contains a line break.
  const [, line = ''] =
    /^-e\ndo shell script "(.*)" with prompt "Velkor Desktop requires admin privileges " with administrator privileges$/s.exec(
      stdout,
    ) ?? [];
  // Undoes the quoting for AppleScript, so that a real shell can judge what is left.
  const unquoted = line.replaceAll(/\\(.)/gs, '$1');
  expect(execFileSync('sh', ['-c', unquoted], { encoding: 'utf8' })).toBe(`${hostile.join('|')}|`);

  // For the shell the word is `a\ \"b`; for AppleScript each backslash and quote then gets one
  // more backslash.
  const { stdout: simple } = await exec.exec('rm', ['a "b'], { isAdmin: true });
  expect(simple).toContain('"rm a\\\\ \\\\\\"b"');

  // Only a word that is exactly `&&` joins two commands; inside a word it is quoted like the rest.
  const { stdout: two } = await exec.exec('mkdir', ['a&&b', '&&', 'ls'], { isAdmin: true });
  expect(two).toContain('"mkdir a\\\\&\\\\&b && ls"');
});

test('on Windows a program gets administrator rights, or fails when the user refuses them', async () => {
  const host = { platform: 'win32', homeFolder: 'C:\\Users\\me' } as const;
  const { exec, elevation } = createExec({ host, elevated: { stdout: ' out\n', stderr: '' } });
  await expect(exec.exec('wsl', ['--list', 'a b&c'], { isAdmin: true })).resolves.toEqual({
    command: 'wsl',
    stdout: ' out\n',
    stderr: '',
  });
  // A failure gives this whole line as its command, a success only the first word.
  const commandLine = 'wsl --list ^"a^ b^&c^"';
  expect(elevation.run).toHaveBeenCalledWith(commandLine, expect.anything());

  const refusal = new TypeError('User did not grant permission.');
  const refused = createExec({ host, elevated: { error: refusal, stdout: '', stderr: 'no' } });
  await expect(refused.exec.exec('wsl', ['--list', 'a b&c'], { isAdmin: true })).rejects.toMatchObject({
    name: 'TypeError',
    message: 'Failed to execute command: User did not grant permission.',
    command: commandLine,
    stderr: 'no',
    killed: false,
  });
});
