/*
 * Runs a real install against a container engine and an image registry started for the test. The
 * image is built, pushed, given a second name and then stripped of its first, so the install has
 * to pull it again. What counts at the end is which names the engine still lists.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { startImageRegistry } from '@velkor-desktop/testing/startImageRegistry';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';
import { createTestHost } from '../../testing/createTestHost.ts';
import { DockerDesktopPluginHost } from './DockerDesktopPluginHost.ts';

/**
 * Carries the four labels that the install demands, and copies the metadata file to the root of
 * the image. The doubled backslashes become single ones, which continue the LABEL line.
 */
const DOCKERFILE = `FROM busybox
LABEL org.opencontainers.image.title=T org.opencontainers.image.description=D \\
  org.opencontainers.image.vendor=V com.docker.desktop.extension.api.version=1
COPY . /
`;
const IMAGE = 'localhost:5000/acme/page';

test('takes away only the image that it has pulled, not the same one under another name', async () => {
  const engine = await startDockerEngine();
  onTestFinished(() => engine.dispose());
  await startImageRegistry(engine);
  const folder = await createTemporaryFolder();
  await mkdir(join(folder, 'image'));
  await writeFile(join(folder, 'image', 'metadata.json'), '{}');
  await writeFile(join(folder, 'image', 'Dockerfile'), DOCKERFILE);
  await engine.docker('build', '--quiet', '--tag', IMAGE, join(folder, 'image'));
  await engine.docker('push', IMAGE);
  await engine.docker('tag', IMAGE, 'acme/page:mine');
  // Takes only this name away, as the image has another. Without this step the install would find
  // the image there beforehand, and keep it.
  await engine.docker('rmi', IMAGE);

  const { registry, connect } = await createTestContainerRegistry();
  connect('engine', engine.socketPath);
  // The install looks for a running engine at once and fails without one.
  await vi.waitFor(() => expect(registry.connections.attached).toHaveLength(1));
  const setupContribution = vi.fn(async () => {});
  const directories = { getContributionStorageDir: () => join(folder, 'contributions') };
  await mkdir(directories.getContributionStorageDir());
  const host = new DockerDesktopPluginHost(registry, { setupContribution }, directories, createTestHost());
  await host.handlePluginInstall(IMAGE, () => {});
  const permanentName = expect.stringMatching(`^${IMAGE}@sha256:`);
  expect(setupContribution.mock.calls).toMatchObject([[{ permanentName }, expect.anything()]]);
  const images = await engine.docker('images', '--format', '{{.Repository}}:{{.Tag}}');
  // The metadata is an empty object, so there is no backend to keep the image for.
  expect(images).toContain('acme/page:mine');
  expect(images).not.toContain(IMAGE);
});
