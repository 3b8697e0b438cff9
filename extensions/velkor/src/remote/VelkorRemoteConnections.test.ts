/*
 * Runs the remote connections over SSH against servers on this computer, with one Docker engine
 * shared by the tests, and reads the outcome from the providers of a fake application. `setUp`
 * gives a test its own home folder and a `listed` array that stands for the engine program's list,
 * so a test changes the list by changing the array. Tests jump over the 5 s between cycles and the
 * 30 s before a retry, then wait with `eventually` for what sockets and processes do in their own
 * time.
 */
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { appendFile, chmod, copyFile, mkdir, readFile, stat, writeFile } from 'node:fs/promises';
import { request } from 'node:http';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { process as api, provider } from '@velkor-desktop/api/testing/module';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import { eventually } from '@velkor-desktop/testing/eventually';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { Server } from 'ssh2';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { SshServer } from '../testing/SshServer.ts';
import { VelkorRemoteConnections } from './VelkorRemoteConnections.ts';

let engine: DockerEngine;
beforeAll(async () => {
  engine = await startDockerEngine();
});
// There is no engine to dispose of if starting it has failed.
afterAll(() => engine?.dispose());

beforeEach(() => {
  // The fake clock also runs along with the real one, so timers go off without help, and a test
  // can still jump ahead.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  // Keeps the output quiet and records the calls, which some tests compare.
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  // Vitest calls the returned function after the test.
  return () => {
    vi.restoreAllMocks();
    vi.useRealTimers();
    vi.unstubAllEnvs();
  };
});

/** The extension's part on an account that knows these hosts, while the engine's program lists these connections. */
async function setUp({ knownHosts = '', isEnabled = true, platform = 'linux' as 'linux' | 'win32' }) {
  const home = await createTemporaryFolder();
  // `homedir()` follows this variable, so both known_hosts and the folder of the local sockets end
  // up in the temporary home.
  vi.stubEnv('HOME', home);
  vi.stubEnv('TMPDIR', home);
  // Keeps out the agent of whoever runs the tests, whose keys might be offered otherwise. A test
  // that needs an agent sets its own.
  vi.stubEnv('SSH_AUTH_SOCK', '');
  const knownHostsPath = join(home, '.ssh/known_hosts');
  await mkdir(join(home, '.ssh'));
  await writeFile(knownHostsPath, knownHosts);
  const fake = startFakeApi({ platform, configuration: { 'velkor.system.connections.remote': isEnabled } });
  onTestFinished(() => fake.stop());
  const listed: object[] = [];
  // Written out anew at each call, so what a test adds or replaces in `listed` shows in the next
  // cycle.
  api.exec = async command => ({ command, stdout: JSON.stringify(listed), stderr: '' });
  const velkor = provider.createProvider({ id: 'velkor', name: 'Velkor', status: 'installed' });
  // Left to the test, which has to fill `listed` first: `start` returns after the first cycle has
  // read it.
  const start = async () => {
    const connections = new VelkorRemoteConnections(fake.context, velkor);
    await connections.start();
    return connections;
  };
  return { home, knownHostsPath, fake, listed, start };
}

function toListed(Name: string, server: SshServer): object {
  const { username, host, port, identityPath } = server;
  // The socket's path is absolute, so it follows the port with no slash between them.
  return { Name, URI: `ssh://${username}@${host}:${port}${engine.socketPath}`, Identity: identityPath };
}

async function ask(socketPath: string, path: string): Promise<string> {
  // `once` rejects when the request emits an error, so a missing socket arrives at the caller as a
  // failure with `ENOENT`.
  const [response] = await once(request({ socketPath, path }).end(), 'response');
  return text(response);
}

test('reaches the engine of another host, also after the application was killed', async () => {
  const server = await SshServer.start();
  const { fake, listed, start, home } = await setUp({ knownHosts: await server.getKnownHost() });
  // The second entry is left out because of `IsMachine`, hence the single connection expected
  // below.
  listed.push(toListed('far', server), {
    Name: 'machine',
    URI: 'ssh://core@localhost:1/run',
    IsMachine: true,
  });
  const folder = join(home, '.velkor');
  await mkdir(folder);
  const socketPath = join(folder, 'velkor-remote-far.sock');
  // A process that is killed by signal 9 can't remove its socket. The file stays with nobody
  // listening, and the tunnel has to take its place.
  const leaveSocket = `require('net').createServer().listen('${socketPath}', () => process.kill(process.pid, 9))`;
  spawnSync(process.execPath, ['-e', leaveSocket]);
  expect((await stat(socketPath)).isSocket()).toBe(true);

  const connections = await start();
  // The same array is looked at again after the setting is off, so it has to be the live one.
  const containerConnections = fake.providers[0]?.containerConnections ?? [];
  expect(containerConnections).toMatchObject([{ name: 'far', type: 'velkor', endpoint: { socketPath } }]);
  await eventually(() => expect(containerConnections[0]?.status()).toBe('started'));
  // `mkdir` above left the mode to the defaults, so closing the folder to other users is the work
  // of the code under test.
  expect((await stat(folder)).mode & 0o777).toBe(0o700);
  expect(await ask(socketPath, '/_ping')).toBe('OK');

  server.dropConnections();
  await eventually(() => expect(containerConnections[0]?.status()).toBe('stopped'));
  // As long as `RETRY_DELAY`. The cycles that run meanwhile keep the tunnel, since its entry in
  // the list is unchanged.
  await vi.advanceTimersByTimeAsync(30_000);
  await eventually(() => expect(containerConnections[0]?.status()).toBe('started'));
  expect(await ask(socketPath, '/_ping')).toBe('OK');

  fake.changeSetting('velkor.system.connections.remote', false);
  await eventually(() => expect(connections.hasConnections()).toBe(false));
  expect(containerConnections).toEqual([]);
  // `ENOENT` rather than a refused connection: the socket's file has to be gone as well.
  await eventually(() => expect(ask(socketPath, '/_ping')).rejects.toThrow('ENOENT'));
});

test('refuses a host that isn’t known, says so, and takes it as soon as the user knows it', async () => {
  const server = await SshServer.start();
  const { fake, listed, start, home, knownHostsPath } = await setUp({});
  // Without a file of its own, a connection uses the keys of the user's agent.
  const agent = join(home, 'agent');
  vi.stubEnv('SSH_AUTH_SOCK', agent);
  // For one of them, which the host would take, too, it asks the user, who says no.
  const refused = join(home, 'refused');
  spawnSync('ssh-keygen', ['-q', '-N', '', '-t', 'ed25519', '-f', refused]);
  await appendFile(`${server.identityPath}.pub`, await readFile(`${refused}.pub`));
  // `ssh-add -c` makes the agent ask before each use of the key. The program `false` answers no by
  // failing, and `force` has it asked even without a terminal or display.
  const env = { ...process.env, SSH_ASKPASS: 'false', SSH_ASKPASS_REQUIRE: 'force' };
  const agentProcess = spawn('ssh-agent', ['-D', '-a', agent], { env });
  onTestFinished(() => void agentProcess.kill());
  // Repeated until the agent listens. This key goes in before the good one, so a login has to get
  // past the refusal.
  await eventually(() => expect(spawnSync('ssh-add', ['-c', refused]).status).toBe(0));
  expect(spawnSync('ssh-add', [server.identityPath]).status).toBe(0);
  // Reading `/missing` fails while the tunnel is being created, so `lost` is never registered.
  // `far` must appear all the same.
  listed.push(
    { ...toListed('lost', server), Identity: '/missing' },
    { ...toListed('far', server), Identity: undefined },
  );
  await start();
  const connections = fake.providers[0]?.containerConnections ?? [];
  await eventually(() =>
    expect(connections).toMatchObject([
      { name: 'far', error: expect.stringContaining(`isn't in ${home}/.ssh/known_hosts`) },
    ]),
  );
  expect(connections[0]?.status()).toBe('stopped');
  expect(console.warn).toHaveBeenCalledExactlyOnceWith(
    expect.stringContaining('lost'),
    expect.objectContaining({ code: 'ENOENT' }),
  );

  // The host prefers its other key, which the user hasn't seen.
  await writeFile(knownHostsPath, await server.getKnownHost('ecdsa'));
  // `-H` replaces the host names by hashes, and such lines begin with `|1|`. The host has to be
  // found in that form, too.
  spawnSync('ssh-keygen', ['-H', '-f', knownHostsPath]);
  expect(await readFile(knownHostsPath, 'utf-8')).toMatch(/^\|1\|/);
  // Each attempt reads known_hosts again, so the next retry is enough.
  await vi.advanceTimersByTimeAsync(30_000);
  await eventually(() => expect(connections[0]?.status()).toBe('started'));
  expect(connections[0]?.error).toBeUndefined();
});

test.each([
  ['linux', 'agent'],
  ['win32', '\\\\.\\pipe\\openssh-ssh-agent'],
] as const)(
  'on %s: leaves a key with a passphrase to the SSH agent, and says what that lacks',
  async (platform, agent) => {
    const server = await SshServer.start();
    const { fake, listed, start, home } = await setUp({ knownHosts: await server.getKnownHost(), platform });
    const { identityPath } = server;
    // Here, a pipe of Windows is a socket in the current folder.
    const folder = process.cwd();
    process.chdir(home);
    onTestFinished(() => process.chdir(folder));
    // For Windows the variable is left alone, so that the fallback to the system's own pipe is
    // what gets used.
    if (platform !== 'win32') vi.stubEnv('SSH_AUTH_SOCK', agent);
    // Copied before the key gets its passphrase, so that `ssh-add` can load the same key later
    // without asking.
    const plainPath = join(home, 'plain');
    await copyFile(identityPath, plainPath);
    // `ssh-add` turns down a private key that other users can read.
    await chmod(plainPath, 0o600);
    spawnSync('ssh-keygen', ['-q', '-p', '-P', '', '-N', 'secret', '-f', identityPath]);
    listed.push(toListed('far', server));
    await start();
    const connections = fake.providers[0]?.containerConnections ?? [];
    // There are three stages: no agent, an agent without the key, and an agent that has it. The
    // tunnel notices each change at its next attempt, hence the jumps of 30 s.
    await eventually(() => expect(connections[0]?.error).toMatch(/passphrase.* Start an SSH agent/));

    const agentProcess = spawn('ssh-agent', ['-D', '-a', agent]);
    onTestFinished(() => void agentProcess.kill());
    await eventually(() => expect(existsSync(agent)).toBe(true));
    await vi.advanceTimersByTimeAsync(30_000);
    await eventually(() => expect(connections[0]?.error).toMatch(/passphrase.* Add it .* ssh-add/));

    const env = { ...process.env, SSH_AUTH_SOCK: agent };
    await eventually(() => expect(spawnSync('ssh-add', [plainPath], { env }).status).toBe(0));
    await vi.advanceTimersByTimeAsync(30_000);
    await eventually(() => expect(connections[0]?.status()).toBe('started'));
  },
);

test('tells a host without its engine from one that works, in the order of the list', async () => {
  const server = await SshServer.start();
  const { fake, listed, start } = await setUp({ knownHosts: await server.getKnownHost() });
  const { username, host, port, identityPath: Identity } = server;
  const URI = `ssh://${username}@${host}:${port}/missing.sock`;
  // The system has a limit for the length of a socket's path.
  const [one, two] = ['1', '2'].map(end => `far-${'away-'.repeat(20)}${end}`);
  listed.push({ Name: 'idle', URI, Identity }, toListed(`${one}`, server), toListed(`${two}`, server));
  // Failing entries stand first and last, so an order by outcome wouldn't pass.
  listed.push({ Name: 'other', URI, Identity });
  await start();
  const error = expect.stringContaining('/missing.sock');
  const connections = fake.providers[0]?.containerConnections ?? [];
  await eventually(() =>
    expect(connections.map(({ name, error, status }) => ({ name, error, status: status() }))).toEqual([
      { name: 'idle', error, status: 'stopped' },
      { name: one, error: undefined, status: 'started' },
      { name: two, error: undefined, status: 'started' },
      { name: 'other', error, status: 'stopped' },
    ]),
  );

  // Somebody gives a name to another engine.
  listed[0] = toListed('idle', server);
  // One `PERIOD` later the cycle finds another URI under the same name, drops the old tunnel and
  // registers a new one. That one needn't stand at the same place, so it is looked up by name.
  await vi.advanceTimersByTimeAsync(5000);
  await eventually(() => expect(connections.find(({ name }) => name === 'idle')?.status()).toBe('started'));
});

test('a host that answers nothing any more is shown as stopped, and later failures stand in the log once', async () => {
  const { fake, listed, start, home, knownHostsPath } = await setUp({});
  // One key pair serves as the host's key and as the user's, which works because the host takes
  // any login while `isOpen` is true.
  const keyPath = join(home, 'key');
  spawnSync('ssh-keygen', ['-q', '-N', '', '-t', 'ed25519', '-f', keyPath]);
  let isOpen = true;
  let failures = 0;
  const host = new Server({ hostKeys: [await readFile(keyPath)] }, client => {
    // Without a listener, an `error` event would be thrown and break the test.
    client.on('error', () => {});
    client.on('close', () => failures++);
    client.on('authentication', login => (isOpen ? login.accept() : login.reject()));
    // Accepts the connection to the engine's socket neither now nor later.
    client.on('openssh.streamlocal', () => {});
  });
  onTestFinished(() => void host.close());
  // Port 0 lets the system choose a free one, which is read from `address()` below.
  await once(host.listen(0, '127.0.0.1'), 'listening');
  const address = host.address();
  const port = typeof address === 'object' ? address?.port : undefined;
  // In known_hosts, a port other than 22 is written as `[host]:port`. The `.pub` file supplies the
  // key's type and the key.
  await writeFile(knownHostsPath, `[127.0.0.1]:${port} ${await readFile(`${keyPath}.pub`, 'utf-8')}`);
  listed.push({ Name: 'far', URI: `ssh://me@127.0.0.1:${port}/engine.sock`, Identity: keyPath });
  await start();
  const [connection] = fake.providers[0]?.containerConnections ?? [];
  await eventually(async () => {
    // The host stays silent, so only the passing of time can end the wait. Each poll therefore
    // moves the clock on.
    await vi.advanceTimersByTimeAsync(5000);
    expect(connection).toMatchObject({ error: expect.stringContaining('No engine answers at /engine.sock') });
  });
  expect(connection?.status()).toBe('stopped');

  isOpen = false;
  // This first one is the session that logged in but found no engine: the tunnel closes it before
  // it waits for the retry.
  await eventually(() => expect(failures).toBe(1));
  for (const count of [2, 3]) {
    await vi.advanceTimersByTimeAsync(30_000);
    await eventually(() => expect(failures).toBe(count));
  }
  // Three attempts failed, but with two different messages: the second refused login repeats the
  // error that the tunnel already holds, so it isn't logged again.
  expect(vi.mocked(console.error).mock.calls.map(String)).toEqual([
    expect.stringContaining('No engine answers'),
    expect.stringContaining("Can't log in"),
  ]);
});

test('on Windows nobody knows beforehand on which pipe an engine will be reached', async () => {
  const { fake, listed, start } = await setUp({ platform: 'win32' });
  // No tunnel has to come about here: a connection is registered with its pipe whether or not the
  // host answers.
  listed.push({ Name: 'far', URI: 'ssh://me@localhost:1/engine.sock' });
  const pipes = new Set<string | undefined>();
  for (let run = 0; run < 2; run++) {
    const connections = await start();
    pipes.add(fake.providers[0]?.containerConnections[0]?.endpoint.socketPath);
    // Takes the connection away again, so that the next run finds its own at index 0.
    connections.stop();
  }
  // A set keeps equal names once, so two entries mean that the runs had different pipes. The 32
  // characters are 16 random bytes in hexadecimal.
  expect([...pipes]).toEqual(
    Array(2).fill(expect.stringMatching(/^\\\\\.\\pipe\\velkor-remote-far-\w{32}$/)),
  );
});
