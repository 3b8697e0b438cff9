/*
 * Takes the extension from the list of releases to the installed program, with a local release
 * server and a test system in place of the real ones, and tries parseVersion by itself.
 */
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { checksumFile } from '@velkor-desktop/tool-installer/testing/ReleaseServer';
import { startReleaseServer } from '@velkor-desktop/tool-installer/testing/startReleaseServer';
import { TestSystem } from '@velkor-desktop/tool-installer/testing/TestSystem';
import { expect, test, vi } from 'vitest';
import { activate } from './extension.ts';
import { parseVersion } from './parseVersion.ts';

test('installs the highest version, not the release that was published last', async () => {
  for (const method of ['debug', 'log'] as const) vi.spyOn(console, method).mockReturnValue();
  const server = await startReleaseServer();
  vi.stubEnv('VELKOR_DESKTOP_RELEASES_URL', server.address);
  // The tag pushed last, v1.34.12, isn't the highest. As text, v1.35.9 would also come before
  // v1.35.10, since 9 is above 1; only a comparison by numbers puts 10 above 9.
  for (const tag of ['v1.35.10', 'v1.35.9', 'v1.34.12']) {
    server.releases.push({ repository: 'kubernetes/kubernetes', tag });
    // That of some clouds wouldn't answer before the user has logged in to the current cluster.
    const program = `#!/bin/sh\n[ "$7" = /dev/null ] && echo '{"clientVersion":{"gitVersion":"${tag}"}}'`;
    // Has to be the path that findProgram builds, such as
    // /release/v1.35.10/bin/linux/amd64/kubectl on Linux with an x64 processor.
    const file = `/release/${tag}/bin/${process.platform}/${process.arch === 'x64' ? 'amd64' : process.arch}/kubectl`;
    // The script answers only if its seventh argument, the one after --kubeconfig, is /dev/null.
    // Otherwise it prints nothing, and parseVersion throws.
    server.files.set(file, program);
    // Keeps the 64 hexadecimal digits of the SHA-256 checksum, without a file name behind them.
    server.files.set(`${file}.sha256`, checksumFile('', program).slice(0, 64));
  }
  const api = startFakeApi({ storagePath: await createTemporaryFolder() });
  await TestSystem.create();
  activate(api.context);
  const installer = await eventually(() => {
    const registered = api.cliTools[0]?.installer;
    if (!registered) throw new Error('It is not ready');
    return registered;
  });
  expect(await installer.selectVersion(true)).toBe('1.35.10');
  await installer.doInstall({ log: vi.fn(), warn: vi.fn(), error: vi.fn() });
  expect(api.cliTools[0]).toMatchObject({ version: '1.35.10', path: '/usr/local/bin/kubectl' });
  expect(api.contextValues.get('kubectl.isKubectlInstalledSystemWide')).toBe(true);
});

test('needs a version in what kubectl answers', () => {
  // What a distribution appends to the version stays in it.
  expect(parseVersion('{"clientVersion":{"gitVersion":"v1.35.1+k3s1"}}')).toBe('v1.35.1+k3s1');
  expect(() => parseVersion('{"serverVersion":{"gitVersion":"v1"}}')).toThrow(
    'Cannot extract version from stdout',
  );
});
