/*
 * Runs the engine's cleanup against a temporary home folder and scripted programs, then looks at
 * what was deleted, called and logged. setUp scripts an engine for one platform, collects its
 * cleanup actions and returns purge, which runs them with the shared log. The tests about folders
 * and keys look at the files that remain, and those about processes and machines at the recorded
 * calls.
 */
import { access, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type EngineAnswers, failWith, SILENCE, scriptEngine } from '../testing/scriptEngine.ts';

const log = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };

async function setUp(platform: 'darwin' | 'win32', answers: EngineAnswers = {}) {
  // The log is shared by the tests of this module, so counts from an earlier one would spoil the
  // assertions.
  for (const method of Object.values(log)) method.mockReset();
  const home = await createTemporaryFolder();
  // On POSIX systems homedir follows HOME. Without this, purge would work on the real home folder
  // of whoever runs the tests.
  vi.stubEnv('HOME', home);
  onTestFinished(() => void vi.unstubAllEnvs());
  const engine = await scriptEngine(platform, answers);
  const actions = (await engine.providerCleanup?.getActions()) ?? [];
  const purge = async () => {
    // One after another, since the order counts: the keys are found through a file that the last
    // action deletes.
    for (const action of actions) await action.execute({ logger: log });
  };
  return { ...engine, home, purge };
}

test.each([
  ['darwin', '.config/containers'],
  ['win32', 'AppData/Roaming/containers'],
] as const)(
  'removes the engine’s folders and keys, but no key of the user’s: %s',
  async (platform, folder) => {
    const { home, purge } = await setUp(platform);
    // The home folder is still empty here: having nothing to remove must not be logged as an
    // error.
    await purge();
    expect(log.error).not.toHaveBeenCalled();

    // The order matters: the first two belong to machines and the other three to the user, which
    // the index 2 below relies on.
    const keys = ['velkor-machine-default', 'dev', 'id_work', 'id_tunnel', 'velkor-server'];
    await mkdir(join(home, '.ssh'));
    for (const key of keys.flatMap(name => [name, `${name}.pub`])) {
      await writeFile(join(home, '.ssh', key), '');
    }
    const destination = (name: string, uri: string, key: string, more = '') =>
      `[engine.service_destinations.${name}]\nuri = "ssh://${uri}/run/velkor.sock"\nidentity = "${home}/.ssh/${key}"\n${more}`;
    const folders = [folder, '.config/containers', '.local/share/containers/velkor'].map(path =>
      join(home, path),
    );
    for (const path of folders) await mkdir(join(path, 'machine'), { recursive: true });
    // One case for each rule about keys. "default" and "root" share a key with the prefix, on this
    // host; "dev" lacks the prefix but is marked as a machine. The rest must stay: "work" is on
    // another host, "tunnel" is on this one but has neither mark, and "server" has the prefix but
    // a foreign host.
    const configuration = [
      destination('default', 'core@127.0.0.1:2222', 'velkor-machine-default'),
      destination('root', 'root@localhost:2222', 'velkor-machine-default'),
      destination('dev', 'core@127.0.0.1:2223', 'dev', 'is_machine = true'),
      destination('work', 'me@work.example', 'id_work'),
      destination('tunnel', 'me@127.0.0.1:2224', 'id_tunnel'),
      destination('server', 'me@server.example', 'velkor-server'),
    ];
    await writeFile(join(home, folder, 'containers.conf'), configuration.join('\n'));
    await purge();

    for (const path of folders) await expect(access(path)).rejects.toThrow('ENOENT');
    for (const key of keys) {
      const isThere = await Promise.all(
        [key, `${key}.pub`].map(name =>
          access(join(home, '.ssh', name)).then(
            () => true,
            () => false,
          ),
        ),
      );
      const isPersonal = keys.indexOf(key) >= 2;
      // The name is part of both sides so that a failed assertion tells which key it was about.
      expect([key, ...isThere]).toEqual([key, isPersonal, isPersonal]);
    }
  },
);

test('ends what runs the machines of a Mac, and no other program', async () => {
  // Two lines must be passed over: 300 is a gvproxy whose line doesn't mention velkor, and 400
  // mentions both words but runs vim.
  const { calls, purge } = await setUp('darwin', {
    'ps -axww': [
      '  123 /opt/velkor/bin/gvproxy -mtu 1500',
      '45678 /opt/homebrew/bin/krunkit --disk /Users/me/.local/share/containers/velkor/machine/a',
      '  300 /opt/other/bin/gvproxy -mtu 1500',
      '  400 vim /Users/me/velkor/gvproxy notes.md',
      '  500 /opt/homebrew/bin/qemu-system-aarch64 -name velkor-machine-default',
    ].join('\n'),
    'SIGTERM 123': failWith('no such process'),
  });
  await purge();
  // The slice drops the listing by ps. The kill of 123 fails, which gives the one logged error and
  // doesn't keep 45678 and 500 from their turn.
  expect(calls.slice(1)).toEqual([123, 45678, 500].map(id => `/bin/kill -SIGTERM ${id}`));
  expect(log.error).toHaveBeenCalledOnce();
});

test('removes the machines of Windows, also when some can’t be', async () => {
  // Imitates the UTF-16 output of WSL by putting a NUL after each character: "Ub" becomes
  // "U\0b\0". The flag s makes the dot match line breaks too.
  const utf16 = (text: string) => text.replaceAll(/./gs, '$&\0');
  const { calls, purge } = await setUp('win32', {
    'wsl --list --running': failWith('no distributions'),
    'wsl --list': utf16('Ubuntu\r\nvelkor-one\r\nvelkor-two\r\n'),
    '--unregister velkor-one': failWith('busy'),
    'Get-VM': "velkor-it's\r\n",
    'eq gvproxy.exe': 'Image Name  PID\r\n=====\r\ngvproxy.exe   456 Console  1   9,000 K',
    'eq win-sshproxy.exe': 'INFO: No tasks are running',
  });
  await purge();
  // The listings, tasklist among them, are filtered out. Ubuntu lacks the prefix and is left
  // alone, the quote in the Hyper-V name is doubled for PowerShell, and the INFO line yields no
  // process to kill.
  expect(calls.filter(call => !/list|Get-VM/.test(call))).toEqual([
    'wsl --unregister velkor-one',
    'wsl --unregister velkor-two',
    expect.stringMatching(/Stop-VM -Name 'velkor-it''s' .*Remove-VM -Name 'velkor-it''s' -Force$/),
    'taskkill /f /pid 456',
  ]);
  expect(log.error.mock.calls).toEqual([
    ['unable to remove WSL velkor machine velkor-one', expect.anything()],
  ]);
});

// The number is how many errors are logged. WSL is listed twice, for running machines and for all,
// so its failure counts 2, and Hyper-V is listed once. In the last two cases there is simply
// nothing to remove.
test.each<[string, EngineAnswers, number]>([
  ['WSL fails', { 'wsl --list': failWith('', 'Error code: Wsl/Service/E_UNEXPECTED') }, 2],
  ['WSL is silent', { 'wsl --list': SILENCE }, 2],
  ['Hyper-V refuses the user', { 'Get-VM': failWith('You do not have the required permission') }, 1],
  ['there is no WSL', { 'wsl --list': failWith('ENOENT') }, 0],
  ['WSL is empty', { 'wsl --list': failWith('', 'Wsl/WSL_E_DEFAULT_DISTRO_NOT_FOUND') }, 0],
])('counts what it can’t find out about the machines of Windows: %s', async (_case, answers, errors) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { purge } = await setUp('win32', answers);
  // A silent WSL is given up after a time limit, so purge and the fake clock have to run side by
  // side. Awaiting purge first would hang on a timer that nothing moves.
  await Promise.all([purge(), vi.advanceTimersByTimeAsync(60_000)]);
  expect(log.error).toHaveBeenCalledTimes(errors);
});

test('goes on past a mistake in the engine’s configuration, and leaves the keys', async () => {
  const { home, purge } = await setUp('darwin');
  const folder = join(home, '.config/containers');
  await mkdir(folder, { recursive: true });
  // An unclosed table header isn't valid TOML, so reading it throws. The step for the keys logs
  // that and finds none, and the next step still deletes the folder.
  await writeFile(join(folder, 'containers.conf'), '[engine');
  await purge();
  expect(log.error).toHaveBeenCalledOnce();
  await expect(access(folder)).rejects.toThrow('ENOENT');
});
