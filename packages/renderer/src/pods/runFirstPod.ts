import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { HELLO_IMAGE, pullHelloImage } from '../containers/helloImage.ts';
import { showFailure } from '../dialogs/showFailure.ts';
import { getVelkorConnections } from '../engines/getVelkorConnections.ts';
import { PODS_NEED } from './podsNeed.ts';

const FAILURE = 'Run Pod Failed';
const NAME = 'my-first-pod';

export const FIRST_POD_COMMAND = `velkor run -dt --pod new:${NAME} ${HELLO_IMAGE}`;

/** Runs the hello image in a pod, on the first running engine that has pods. What goes wrong is told in a message box. */
export async function runFirstPod(providers: readonly ProviderInfo[]): Promise<void> {
  const [connection] = getVelkorConnections(providers);
  if (!connection) return showFailure(FAILURE, `No provider connections found: ${PODS_NEED}`);
  try {
    const engineId = await pullHelloImage(providers, connection);
    if (!engineId) return await showFailure(FAILURE, `Could not find '${HELLO_IMAGE}' in images`);
    const { name, endpoint } = connection;
    const pod = await window.createPod({ name: NAME, provider: { name, endpoint } });
    try {
      await window.createAndStartContainer(engineId, { Image: HELLO_IMAGE, pod: NAME });
    } catch (error: unknown) {
      // The next try needs the name.
      await window.removePod(pod.engineId, pod.Id);
      throw error;
    }
  } catch (error: unknown) {
    await showFailure(FAILURE, messageOf(error));
  }
}
