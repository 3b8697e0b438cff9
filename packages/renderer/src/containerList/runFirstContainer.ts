/*
 * Asks for the engine first, since the image is pulled through its connection and the engine id
 * that the pull resolves to is needed to create the container. A rejection of either call ends in
 * the same message box.
 */
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { HELLO_IMAGE, pullHelloImage } from '../containers/helloImage.ts';
import { showFailure } from '../dialogs/showFailure.ts';
import { getStartedConnections } from '../engines/getStartedConnections.ts';
import { trackUsage } from '../telemetry/trackUsage.ts';

const FAILURE = 'Run Container Failed';
/**
 * Takes what stands before the first colon, so the command shown to the user has no tag.
 */
const [helloName] = HELLO_IMAGE.split(':');
export const HELLO_COMMAND = `velkor run ${helloName}`;

/** Pulls the hello image with the first running engine and runs it. What goes wrong is told in a message box. */
export async function runFirstContainer(providers: readonly ProviderInfo[]): Promise<void> {
  const [connection] = getStartedConnections(providers);
  // Without a started engine it ends silently, with neither a message nor a usage record.
  if (!connection) return;
  try {
    const engineId = await pullHelloImage(providers, connection);
    if (engineId) await window.createAndStartContainer(engineId, { Image: HELLO_IMAGE });
    else await showFailure(FAILURE, `Could not find ${HELLO_IMAGE} in images`);
    trackUsage('startFirstContainerByButton');
  } catch (error: unknown) {
    await showFailure(FAILURE, `Error while executing ${HELLO_COMMAND}: ${messageOf(error)}`);
  }
}
