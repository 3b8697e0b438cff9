/*
 * Puts hasBuildKit before an engine played by a socket server, which gives the same details
 * whatever is asked, so that only version, image store and platform decide.
 */
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { expect, test } from 'vitest';
import { EngineClient } from '../client/EngineClient.ts';
import { hasBuildKit } from './hasBuildKit.ts';

const CONTAINERD = [['driver-type', 'io.containerd.snapshotter.v1']];
const OVERLAY = [['Backing Filesystem', 'extfs']];

// With images in containerd, 27.5.1 passes the bound of 26.0.0 for the engine's own processor, but
// not that of 28.0.0 for another.
test.each([
  ['18.09.1', OVERLAY, 'linux/arm64', true],
  ['25.0.3', CONTAINERD, undefined, false],
  ['26.1.5+dfsg1', CONTAINERD, undefined, true],
  ['27.5.1', CONTAINERD, 'linux/amd64', true],
  ['27.5.1', CONTAINERD, 'linux/arm64', false],
  ['28.0.0', CONTAINERD, 'linux/arm64', true],
])('Docker %s with %j, for the platform %s: %s', async (ServerVersion, DriverStatus, platform, expected) => {
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  // The processor is fixed, so "linux/arm64" is foreign in each row, and "linux/amd64" must count
  // as x86_64.
  const details = { OSType: 'linux', Architecture: 'x86_64', ServerVersion, DriverStatus };
  await startSocketServer(socketPath, (_request, response) => response.end(JSON.stringify(details)));
  expect(await hasBuildKit(new EngineClient(socketPath), { platform })).toBe(expected);
});
