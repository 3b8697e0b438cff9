import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { getEngineId } from '../engines/getEngineId.ts';

/** Runs without arguments, and anyone may pull it. The engines must list it by its full name, as they do for few registries. */
export const HELLO_IMAGE = 'public.ecr.aws/docker/library/hello-world:latest';

/** Answers with the id of the engine, or with nothing when it doesn't list the image afterwards. */
export async function pullHelloImage(
  providers: readonly ProviderInfo[],
  connection: ProviderContainerConnectionInfo,
): Promise<string | undefined> {
  await window.pullImage(connection, HELLO_IMAGE, () => {});
  const ownId = getEngineId(providers, connection);
  const images = await window.listImages();
  return images.find(({ engineId, RepoTags }) => engineId === ownId && RepoTags?.includes(HELLO_IMAGE))
    ?.engineId;
}
