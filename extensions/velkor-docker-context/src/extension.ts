/*
 * Starts a synchronizer on the exports of the Docker extension, without which the activation
 * fails.
 */
import { type ExtensionContext, extensions } from '@velkor-desktop/api';
import type { DockerExtensionApi } from '@velkor-desktop/docker-extension-api';
import { DockerContextSynchronizer } from './DockerContextSynchronizer.ts';

export async function activate({ subscriptions }: ExtensionContext): Promise<void> {
  const docker = extensions.getExtension<DockerExtensionApi>('velkor-desktop.docker');
  if (!docker) throw new Error('Docker extension not found');
  const synchronizer = new DockerContextSynchronizer(docker.exports);
  // Handed over before init, so that its subscriptions end with the extension even if init fails.
  subscriptions.push(synchronizer);
  // Not waited for: a failure is logged, and the extension stays active.
  synchronizer.init().catch((error: unknown) => {
    console.error('Error while initializing docker synchronizer', error);
  });
}

export function deactivate(): void {
  console.log('stopping docker context extension');
}
