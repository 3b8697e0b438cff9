import type Dockerode from 'dockerode';
import { EngineError } from '../client/EngineError.ts';
import { unlessGone } from '../client/unlessGone.ts';

/**
 * Lets the container end in the time that it has for that, since a database then writes its last entries. One that doesn't stop
 * goes all the same.
 */
export async function stopAndRemove(
  container: Dockerode.Container,
  abortSignal?: AbortSignal,
): Promise<void> {
  const remove = (): Promise<unknown> => container.remove({ force: true, abortSignal });
  await unlessGone(container.stop({ abortSignal })).catch((reason: unknown) =>
    console.warn(`Container ${container.id} does not stop before it is removed`, reason),
  );
  try {
    await remove();
  } catch (error: unknown) {
    // Its engine removes it, too, if it was told so when the container was created.
    const isConflict = error instanceof EngineError && error.statusCode === 409;
    if (!isConflict || (await container.inspect({ abortSignal })).State.Status !== 'removing') throw error;
    await container.wait({ condition: 'removed', abortSignal });
    // Says why it is still there, if it is.
    await remove();
  }
}
