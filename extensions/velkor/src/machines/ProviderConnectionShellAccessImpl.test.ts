/*
 * Tests the shell access against an SSH server that each test starts for itself. The first test
 * follows a shell from its size to its exit and then has one shell replace another; the second
 * covers a refused login and a missing key file. Output arrives at its own pace, so the
 * expectations about it are polled with eventually.
 */
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, test, vi } from 'vitest';
import { SshServer } from '../testing/SshServer.ts';
import { ProviderConnectionShellAccessImpl } from './ProviderConnectionShellAccessImpl.ts';

/** Opens a shell and keeps what it tells. */
function openShell(access: ProviderConnectionShellAccessImpl) {
  const session = access.open();
  const shell = { session, output: '', onError: vi.fn(), onEnd: vi.fn() };
  session.onData(({ data }) => {
    shell.output += data;
  });
  session.onError(shell.onError);
  session.onEnd(shell.onEnd);
  return shell;
}

test('opens a shell on the machine, and a new one after it', async () => {
  const { port, username: remoteUsername, identityPath } = await SshServer.start();
  const access = new ProviderConnectionShellAccessImpl({ port, remoteUsername, identityPath });
  const first = openShell(access);
  // Called before the connection is up, so the size has to be remembered and applied later.
  first.session.resize({ rows: 30, cols: 101 });
  await eventually(() => expect(first.output).not.toBe(''));
  first.session.write('stty size; echo ü\n');
  // `stty size` prints rows before columns, and the ü shows that UTF-8 survives both ways.
  await eventually(() => expect(first.output).toMatch(/30 101\r\nü/));
  first.session.write('exit\n');
  await eventually(() => expect(first.onEnd).toHaveBeenCalledOnce());

  const left = openShell(access);
  // Closes the shell just opened, which therefore never gets to print or to tell its end.
  const last = openShell(access);
  await eventually(() => expect(last.output).not.toBe(''));
  expect(left).toMatchObject({ output: '' });
  expect(left.onEnd).not.toHaveBeenCalled();
  access.dispose();
  expect(last.onError).not.toHaveBeenCalled();
});

test('says why there is no shell', async () => {
  const { port, identityPath } = await SshServer.start();
  const access = new ProviderConnectionShellAccessImpl({
    port,
    remoteUsername: 'no-such-user',
    identityPath,
  });
  const { onError } = openShell(access);
  await eventually(() =>
    expect(onError).toHaveBeenCalledWith({ error: expect.stringContaining('authentication') }),
  );
  // The key is read while open runs, so a missing file throws at once and doesn't reach onError.
  expect(() =>
    new ProviderConnectionShellAccessImpl({ port, remoteUsername: '', identityPath: '/missing' }).open(),
  ).toThrow('ENOENT');
});
