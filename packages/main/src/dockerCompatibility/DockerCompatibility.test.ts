/*
 * Asks started Docker and Velkor engines, and a path where nobody listens, for their status
 * through DockerCompatibility. The platform comes from the test host, so the lookup that is meant
 * for macOS runs on other systems, too.
 */
import { symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { createTestProvider } from '../testing/createTestProvider.ts';
import { startEngines } from '../testing/startEngines.ts';
import { DockerCompatibility } from './DockerCompatibility.ts';

const { docker, velkor } = await startEngines();

async function createCompatibility(platform: NodeJS.Platform) {
  const { registry, configurationRegistry, provider } = await createTestProvider();
  const host = createTestHost({ platform });
  return { provider, compatibility: new DockerCompatibility(configurationRegistry, registry, host) };
}

test('tells the engines apart that may answer', async () => {
  const { compatibility } = await createCompatibility('linux');
  const known = { operatingSystem: expect.any(String), osType: 'linux', architecture: expect.any(String) };
  expect(await compatibility.getSocketStatus(docker.socketPath)).toEqual({
    status: 'running',
    serverInfo: { type: 'docker', serverVersion: expect.stringMatching(/^\d+\./), ...known },
  });
  expect(await compatibility.getSocketStatus(velkor.socketPath)).toEqual({
    status: 'running',
    serverInfo: { type: 'velkor', serverVersion: velkor.version, ...known },
  });
  // A failed connection has to become a status, not a rejected promise.
  expect(await compatibility.getSocketStatus('/none.sock')).toEqual({ status: 'unreachable' });
});

test('on macOS finds the connection that the socket is linked to', async () => {
  const { compatibility, provider } = await createCompatibility('darwin');
  const link = join(await createTemporaryFolder(), 'docker.sock');
  await symlink(docker.socketPath, link);
  // The engine answers, but no connection is registered yet, so the key itself has to be absent.
  expect(await compatibility.getSocketStatus(link)).not.toHaveProperty('connectionInfo');

  // The connection is registered with the engine's own path, while the status is asked for the
  // link; they meet only once both are resolved. The name has a letter outside ASCII to pin down
  // the encoding: the UTF-8 bytes 6E C3 A9 become bsOp in the link.
  provider.registerContainerProviderConnection({
    name: 'né',
    displayName: 'Machine',
    type: 'docker',
    endpoint: { socketPath: docker.socketPath },
    status: () => 'started',
  });
  // Base64 may contain a slash, a plus or an equals sign, hence the second encoding.
  const socket = encodeURIComponent(Buffer.from(docker.socketPath).toString('base64'));
  expect(await compatibility.getSocketStatus(link)).toMatchObject({
    connectionInfo: {
      provider: { id: 'x', name: 'X' },
      name: 'né',
      displayName: 'Machine',
      link: `/preferences/container-connection/view/0/bsOp/${socket}/summary`,
    },
  });
});
