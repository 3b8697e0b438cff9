/*
 * Real sockets in temporary folders show whom `connectToEngine` and `followLink` trust with a
 * connection. Ownership is changed, links are laid and a second process interferes, and each time
 * a connection has to succeed or be refused. What needs files or processes of another user runs
 * only as root.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmod, lchown, mkdir, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { expect, onTestFinished, test } from 'vitest';
import { connectToEngine, followLink } from './connectToEngine.ts';
import { pingEngine } from './pingEngine.ts';

/**
 * Any number but root's and the test's own will do, since `refuseStrangers` accepts those two
 * owners. No account has to exist for it.
 */
const STRANGER = 4321;

// Only root can give files away, or be somebody else.
const isRoot = process.geteuid?.() === 0;

// The columns are what the title says, the folder that decides the outcome, where the socket
// listens, and which entry is given away. With `own` as the folder the connection must succeed
// despite the strange owner, as not everybody may write there.
test.runIf(isRoot).each([
  ['a socket', 'shared', 'shared/engine.sock', 'shared/engine.sock'],
  ['a folder with a socket', 'shared', 'shared/own/engine.sock', 'shared/own'],
  ['a link to a socket', 'shared', 'own/engine.sock', 'shared/link'],
  ['a socket, but not where everybody may write,', 'own', 'own/engine.sock', 'own/engine.sock'],
])('another user can’t pose as an engine with %s', async (_what, place, socket, strange) => {
  const home = await createTemporaryFolder();
  for (const folder of ['own', 'shared', 'shared/own']) await mkdir(join(home, folder));
  // Like `/tmp`: everybody may write. It takes a `chmod`, since the umask would take bits from the
  // mode given to `mkdir`.
  await chmod(join(home, 'shared'), 0o1777);
  await startSocketServer(join(home, socket), (_request, response) => response.end());
  const link = join(home, 'shared/link');
  await symlink(join(home, socket), link);
  // As long as all belongs to root the link works, so a later refusal comes from the new owner
  // alone.
  expect(await pingEngine(link, '/_ping')).toBe(true);

  // Changes a link itself and not what it leads to, which the third row needs.
  await lchown(join(home, strange), STRANGER, STRANGER);
  for (const way of [link, followLink(link)]) {
    const answer = pingEngine(way, '/_ping');
    if (place === 'own') expect(await answer).toBe(true);
    else await expect(answer).rejects.toThrow(`${join(home, strange)} belongs to another user`);
  }
});

test('an engine whose real path is too long for a socket is reached by its link', async () => {
  const home = await createTemporaryFolder();
  // The folder's name alone has 100 bytes, and `/engine.sock` adds 12, which is more than the 103
  // of `LONGEST_SOCKET_PATH`. So `followLink` has to answer with the link it was given.
  const [folder, run] = [join(home, 'long'.repeat(25)), join(home, 'run')];
  await mkdir(folder);
  await symlink(folder, run);
  await startSocketServer(join(run, 'engine.sock'), (_request, response) => response.end());
  await symlink('engine.sock', join(run, 'link'));
  expect(await pingEngine(followLink(join(run, 'link')), '/_ping')).toBe(true);
});

test.runIf(isRoot)('another user can’t put a socket there just after the look at the place', async () => {
  const folder = await createTemporaryFolder();
  await chmod(folder, 0o1777);
  const path = join(folder, 'engine.sock');
  // The socket appears and vanishes without a pause, so the look may find nothing while the
  // connection would find it. The slash that `connectToEngine` then appends keeps that connection
  // from succeeding.
  const comeAndGo = `const { renameSync } = require('node:fs');
    process.setuid(${STRANGER});
    require('node:net').createServer().listen('${path}.own', () => {
      console.log('ready');
      for (;;) { renameSync('${path}.own', '${path}'); renameSync('${path}', '${path}.own'); }
    });`;
  const stranger = spawn(process.execPath, ['-e', comeAndGo]);
  onTestFinished(() => void stranger.kill('SIGKILL'));
  await once(stranger.stdout, 'data');
  for (let tries = 0; tries < 1000; tries++) {
    // The async function turns an error that `connectToEngine` throws at once into a rejection, so
    // both kinds of refusal are checked alike.
    const connected = (async () => once(connectToEngine(path), 'connect'))();
    await expect(connected).rejects.toThrow();
  }
});
