import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { getStartedConnections } from '../engines/getStartedConnections.ts';

/** Runs without arguments, and anyone may pull it. The engines must list it by its full name, as they do for few registries. */
export const HELLO_IMAGE = 'public.ecr.aws/docker/library/hello-world:latest';

const [helloName] = HELLO_IMAGE.split(':');

export const HELLO_COMMAND = `velkor run ${helloName}`;

/** Pulls the hello image with the first running engine and runs it. What goes wrong is told in a message box. */
export async function runFirstContainer(providers: readonly ProviderInfo[]): Promise<void> {
  const [connection] = getStartedConnections(providers);
  if (!connection) return;
  try {
    await window.pullImage(connection, HELLO_IMAGE, () => {});
    const images = await window.listImages();
    const image = images.find(({ RepoTags }) => RepoTags?.includes(HELLO_IMAGE));
    if (image) await window.createAndStartContainer(image.engineId, { Image: HELLO_IMAGE });
    else await showFailure(`Could not find ${HELLO_IMAGE} in images`);
    await window.telemetryTrack('startFirstContainerByButton');
  } catch (error: unknown) {
    const reason = error instanceof Error ? error.message : String(error);
    await showFailure(`Error while executing ${HELLO_COMMAND}: ${reason}`);
  }
}

async function showFailure(message: string): Promise<void> {
  await window.showMessageBox({ title: 'Run Container Failed', message, buttons: ['Dismiss'] });
}
