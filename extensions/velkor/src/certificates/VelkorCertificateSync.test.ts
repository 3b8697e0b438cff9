/*
 * Lets the synchronization run its shell commands in a temporary folder and checks the messages,
 * the files and the commands that come of it. setUp replaces the program runner and returns
 * helpers that share its state, so a test can run the same object several times and see what it
 * remembers between runs.
 */
import { execFileSync } from 'node:child_process';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ProviderConnectionStatus } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { CancellationTokenSource, process, window } from '@velkor-desktop/api/testing/module';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, test, vi } from 'vitest';
import { VelkorCertificateSync } from './VelkorCertificateSync.ts';

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  return () => vi.restoreAllMocks();
});

/**
 * Only the machine called one qualifies: off isn't started, and native has no machine type. The
 * runner below insists on that name.
 */
const STATUSES = new Map<string, ProviderConnectionStatus>([
  ['one', 'started'],
  ['off', 'stopped'],
  ['native', 'started'],
]);
const INFOS = new Map([
  ['one', { vmType: 'wsl' }],
  ['off', { vmType: 'wsl' }],
  ['native', { vmType: '' }],
]);

/** A machine whose shell works in a folder of this computer, and lacks the programs that would change more. */
async function setUp(certificates: string[]) {
  const fake = startFakeApi();
  const folder = await createTemporaryFolder();
  const commands: string[] = [];
  let failing = '';
  process.exec = async (program, args = [], options) => {
    expect([program, ...args.slice(0, 3)]).toEqual(['velkor', 'machine', 'ssh', 'one']);
    expect(options?.env).toEqual({ CONTAINERS_MACHINE_PROVIDER: 'wsl' });
    const command = args[3] ?? '';
    commands.push(command);
    if (failing && command.includes(failing)) throw new Error('no');
    // Without sudo, and with the folder in place of the anchors path, the real shell commands work
    // for an ordinary user.
    const script = command.replaceAll('sudo ', '').replaceAll('/etc/pki/ca-trust/source/anchors', folder);
    const isHarmless = !/update-ca-trust|systemctl/.test(script);
    const stdout = isHarmless ? execFileSync('sh', ['-c', script]).toString() : '';
    return { command, stdout, stderr: '' };
  };
  const sync = new VelkorCertificateSync(STATUSES, INFOS, async () => certificates);
  const run = async (failure = '') => {
    failing = failure;
    commands.length = 0;
    fake.progress.length = 0;
    await sync.synchronizeAll();
    // The last report has no message, so empty ones are dropped first.
    return fake.progress
      .map(({ message }) => message)
      .filter(Boolean)
      .at(-1);
  };
  const read = async () => {
    const files = await readdir(folder);
    return Promise.all(files.map(file => readFile(join(folder, file), 'utf-8')));
  };
  return { fake, folder, commands, run, read };
}

test('makes machines trust what this system trusts, and no more', async () => {
  // The doubled A must arrive once, and the apostrophe must survive the shell's quotes.
  const certificates = ['A\n', "it's B\n", 'A\n'];
  const { folder, commands, run, read, fake } = await setUp(certificates);
  // Has the name of a certificate brought earlier, but a fingerprint that no trusted one has, so
  // it goes. The company's file lacks the prefix and stays.
  await writeFile(join(folder, 'velkor-desktop-0123456789abcdef.crt'), 'stale');
  await writeFile(join(folder, 'company.crt'), 'own');
  expect(await run()).toBe('[one] Done — certificates: 2 added, 1 removed');
  expect((await read()).sort()).toEqual(['A\n', "it's B\n", 'own']);
  expect(commands.slice(-2)).toEqual([
    'sudo update-ca-trust',
    'sudo systemctl restart velkor.socket velkor.service',
  ]);
  // The two uploads give 20 + 32 = 52 and 20 + 65 = 85.
  expect(fake.progress.map(({ increment }) => increment)).toEqual([5, 10, 15, 52, 85, 90, 95, 100, -1]);

  // Making the folder and listing it are the two commands that a run without changes needs.
  expect(await run()).toBe('[one] Already up to date (2 certificates)');
  expect(commands).toHaveLength(2);
});

test('applies what an earlier run has only brought', async () => {
  const { commands, run } = await setUp(['A']);
  // The upload succeeds and the rebuild fails. The next run finds no difference, yet has to
  // rebuild and restart.
  expect(await run('update-ca-trust')).toBe('[one] Synchronization failed — check logs for details');
  expect(await run()).toBe('[one] Done — certificates: 1 unchanged');
  expect(commands.slice(2)).toHaveLength(2);
  expect(await run()).toBe('[one] Already up to date (1 certificates)');
});

test('ends quietly when the user cancels it', async () => {
  const { commands, run } = await setUp(['A']);
  const source = new CancellationTokenSource();
  // The first report cancels the token. The command of that step is still recorded, and the next
  // step throws before its own.
  window.withProgress = async (_options, task) => task({ report: () => source.cancel() }, source.token);
  await run();
  expect(commands).toHaveLength(1);
  expect(console.error).not.toHaveBeenCalled();
});
