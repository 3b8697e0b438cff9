/*
 * Checks how `DockerPluginAdapter` picks and starts programs for an extension's page. Small shell
 * scripts in a temporary folder stand for the installed programs and print how they were called,
 * and socket servers stand for the engines. `setUp` joins these to a real `Exec` and container
 * registry, so the tests compare what a started process has seen. The last test reads the requests
 * that reach an engine instead.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { EngineType } from '@velkor-desktop/core-api/engine-info';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { beforeEach, expect, test, vi } from 'vitest';
import { Exec } from '../../exec/Exec.ts';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';
import { createTestHost } from '../../testing/createTestHost.ts';
import { DockerPluginAdapter } from './DockerPluginAdapter.ts';

// Vitest calls the returned function after each test, which brings the console back.
beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  return () => vi.restoreAllMocks();
});

interface Machine {
  programs?: readonly string[];
  engines?: readonly EngineType[];
  platform?: NodeJS.Platform;
}

/** Runs commands for the extension `tools`, which has the program `greet`, on a machine that has these others. */
async function setUp({ programs = [], engines = [], platform = 'linux' }: Machine = {}) {
  const folder = await createTemporaryFolder();
  const own = join(folder, 'own');
  await mkdir(own);
  const writeProgram = (path: string, code: string) =>
    writeFile(path, `#!/bin/sh\n${code}\n`, { mode: 0o755 });
  // Prints the program's name, each argument and DOCKER_HOST, with a bar after each. `velkor run
  // "a b"` without a DOCKER_HOST gives `velkor|run|a b||`, where the last, empty field is the
  // variable.
  const print = `printf '%s|' $(basename "$0") "$@" "$DOCKER_HOST"`;
  for (const name of programs) await writeProgram(join(folder, name), print);
  // Also writes to stderr and ends with 3, to show that both reach the caller.
  await writeProgram(join(own, 'greet'), `${print}; echo sorry >&2; exit 3`);

  // The scripts come first in the PATH. The system's folders must follow, as the scripts call
  // `basename`.
  const host = createTestHost({ platform, env: { PATH: `${folder}:/usr/bin:/bin` } });
  const noProxy = { proxy: undefined, isEnabled: () => false };
  const exec = new Exec(noProxy, host, { run: () => Promise.reject(new Error('This is no Windows')) });
  const { registry, connect } = await createTestContainerRegistry();
  for (const type of engines) {
    const socketPath = join(folder, `${type}.sock`);
    // The servers accept connections but answer nothing. Their paths contain the type of engine,
    // so a printed DOCKER_HOST tells which one was chosen.
    await startSocketServer(socketPath, () => {});
    connect(type, socketPath, type);
  }
  const contributions = {
    // Only `tools` has a folder of programs; for other ids there is none.
    getExtensionPath: (id: string) => (id === 'tools' ? own : undefined),
    getBackendMark: async () => 'mark',
  };
  const adapter = new DockerPluginAdapter(contributions, registry, exec, host, { appId: 'io.app' });
  return { adapter, connect, folder, own };
}

const socket = ['-v', '/var/run/docker.sock:/var/run/docker.sock'];
const run = { extensionId: 'tools', launcher: 'velkor', command: 'run' } as const;
const mounted = socket.join('|');

// With `velkor` installed, it runs without the socket mount and without DOCKER_HOST, even if no
// engine is there. It gives way to `docker` where only a Docker engine runs, or where it isn't
// installed. Then the mount stays, and DOCKER_HOST names the engine: in the last row that of
// `velkor`, though a Docker engine runs as well.
test.each([
  [['docker', 'velkor'], ['docker', 'velkor'], 'velkor|run|a b||'],
  [['docker', 'velkor'], [], 'velkor|run|a b||'],
  [['docker', 'velkor'], ['docker'], `docker|run|${mounted}|a b|unix:///docker.sock|`],
  [['docker'], ['docker', 'velkor'], `docker|run|${mounted}|a b|unix:///velkor.sock|`],
] as const)('with the tools %j and the engines %j, this runs: %s', async (programs, engines, stdout) => {
  const { adapter, folder } = await setUp({ programs, engines });
  // The empty argument is dropped, and the quotes around `a b` are taken off while it stays one
  // argument.
  const result = await adapter.handleExec({ ...run, args: [...socket, '', '"a b"'] });
  expect(result).toEqual({ cmd: 'run', stdout: stdout.replace('//', `//${folder}`), stderr: '', code: 0 });
});

test('an extension finds its own programs, and nobody else does', async () => {
  const { adapter } = await setUp();
  // No shell may expand these, so they have to arrive letter by letter.
  const greet = { launcher: undefined, command: 'greet', args: ['$(ls', '$HOME)'] };
  expect(await adapter.handleExec({ ...greet, extensionId: 'tools' })).toEqual({
    cmd: 'greet',
    stdout: 'greet|$(ls|$HOME)||',
    stderr: 'sorry\n',
    code: 3,
  });
  // The program is not in the PATH either, so starting it fails, which is answered as a result
  // with code 1 and not as a rejection.
  expect(await adapter.handleExec({ ...greet, extensionId: 'other' })).toMatchObject({
    stderr: expect.stringContaining('ENOENT'),
    code: 1,
  });
});

test('on a Mac, its own programs come before those of other installers', async () => {
  const { adapter, own, folder } = await setUp({ platform: 'darwin' });
  // The single quotes keep the script one argument. It is this `sh` that expands the variable, and
  // so shows the PATH it was given.
  const print = { launcher: undefined, command: 'sh', args: ['-c', `'echo $PATH'`] };
  const { stdout } = await adapter.handleExec({ ...print, extensionId: 'tools' });
  const others = '/opt/velkor/bin:/usr/local/bin:/opt/homebrew/bin:/opt/local/bin';
  expect(stdout).toBe(`${own}:${others}:${folder}:/usr/bin:/bin\n`);
});

// Both cases end up at the same script: without a launcher `docker` is the command itself, and
// with `velkor`, which is not installed here, it is the replacement.
test.each([undefined, 'velkor'] as const)('the page chooses variables and folder for %s', async launcher => {
  const { adapter, folder } = await setUp({ engines: ['docker'] });
  const script = '#!/bin/sh\nprintf "%s in %s" "$COLOR" "$PWD"';
  await writeFile(join(folder, 'docker'), script, { mode: 0o755 });
  const options = { env: { COLOR: 'red' }, cwd: folder };
  const command = { ...options, extensionId: 'tools', launcher, command: 'docker', args: [] };
  expect(await adapter.handleExec(command)).toMatchObject({ stdout: `red in ${folder}` });
});

// The second value is the operator named in the refusal, or undefined where the line may run. `&&`
// is reported by its first character, and `busybox>` shows that an operator counts inside a word,
// too. Between quotes or after a backslash these characters are plain text.
test.each([
  [['-v', 'data:/data', 'busybox', 'tar', 'c', '/data', '|', 'docker', 'load'], '|'],
  [['busybox>', 'file'], '>'],
  [[`'a;b'`, `"it's"`, '&&', 'id'], '&'],
  [['"a | b"', `'<x>'`, 'c\\;d'], undefined],
])('a line is refused when it needs a shell: %j', async (args, operator) => {
  const { adapter } = await setUp({ programs: ['docker'], engines: ['docker'] });
  const result = await adapter.handleExec({ ...run, args });
  if (operator) {
    expect(result).toMatchObject({
      stdout: '',
      stderr: expect.stringContaining(`: ${operator} outside`),
      code: 1,
    });
  } else {
    // The quotes and the backslash are gone, yet each argument is still whole.
    expect(result).toMatchObject({ stdout: expect.stringContaining('docker|run|a | b|<x>|c;d|'), code: 0 });
  }
});

test('only a program that does not start has failed, and none that ends with another code than 0', async () => {
  const { adapter } = await setUp();
  // Collects what is reported as a failure next to the exit code, since code 1 alone does not tell
  // a killed program from one that never started.
  const run = async (command: string, script = '') => {
    const failures: string[] = [];
    const listener = {
      onStdout() {},
      onStderr() {},
      onFailure: (reason: string) => void failures.push(reason),
    };
    const program = { extensionId: 'tools', launcher: undefined, command, args: ['-c', script] };
    return { code: await adapter.run(program, listener), failures };
  };
  expect(await run('sh', 'exit 3')).toEqual({ code: 3, failures: [] });
  // The shell kills itself and so has no exit code; 1 takes its place.
  expect(await run('sh', 'kill -9 $$')).toEqual({ code: 1, failures: [] });
  expect(await run('missing')).toEqual({ code: 1, failures: [expect.stringContaining('ENOENT')] });
});

test('a command is for the extension’s own container, and does not start when it is stopped while that is looked for', async () => {
  const { adapter, connect, folder } = await setUp();
  const abort = new AbortController();
  const labels = { 'io.app.extensionName': 'tools', 'io.app.vm-service': 'true' };
  // The stranger has the right labels, is running and comes first, but lacks the mark. Choosing by
  // labels alone would pick it.
  const containers = [
    { Id: 'stranger', Labels: labels, State: 'running' },
    { Id: 'backend', Labels: { ...labels, 'io.app.vm-service-mark': 'mark' } },
  ];
  const asked: string[] = [];
  const socketPath = join(folder, 'engine.sock');
  await startSocketServer(socketPath, ({ url = '' }, response) => {
    asked.push(url);
    // Left open without an answer, as a stream of events would be.
    if (url.startsWith('/events')) return;
    const isList = url.startsWith('/containers/json');
    // Stops the command at the moment the containers are asked for, before one has been chosen.
    if (isList) abort.abort();
    response.end(JSON.stringify(isList ? containers : { Id: 'command' }));
  });
  connect('backends', socketPath);

  const ignore = () => {};
  const listener = { onStdout: ignore, onStderr: ignore, onFailure: ignore };
  const watch = { extensionId: 'tools', launcher: 'VM_SERVICE', command: 'watch', args: [] } as const;
  await expect(adapter.run(watch, listener, abort.signal)).rejects.toThrow();
  // The command is still created, in the marked container, but its start is never requested.
  // `command` in the second address is the id that the server gave it.
  expect(asked).toContain('/containers/backend/exec');
  expect(asked).not.toContain('/exec/command/start');
});
