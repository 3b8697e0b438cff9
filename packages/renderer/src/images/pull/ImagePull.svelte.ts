/*
 * Runs one pull at a time and turns its end into a boolean plus, for a real failure, a message. A
 * start checks its input, asks the entry for the final name, fetches a cancel token and then
 * pulls, while the engine's reports go straight into the log. The token is held only until the
 * pull ends, so having one is what makes a cancel possible.
 */
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ImageNameEntry } from './ImageNameEntry.svelte.ts';
import { PullProgressLog } from './PullProgressLog.ts';

/** Pulls the image that the user names; one at a time. */
export class ImagePull {
  readonly log = new PullProgressLog();
  isRunning = $state(false);
  /** Why there is no image. */
  error = $state('');

  #tokenId: number | undefined = $state();
  #isCancelled = false;

  get isCancellable(): boolean {
    return this.#tokenId !== undefined;
  }

  /** Resolves with true once the engine has the image. */
  async start(
    connection: ProviderContainerConnectionInfo | undefined,
    entry: ImageNameEntry,
  ): Promise<boolean> {
    if (this.isRunning) return false;
    this.error = '';
    if (!connection) this.error = 'No current provider connection';
    else if (entry.isBlank) this.error = 'No image to pull';
    if (!connection || this.error) return false;

    this.isRunning = true;
    this.#isCancelled = false;
    this.log.clear();
    try {
      // The running flag is already set, so a second start during this wait is turned away.
      const { name } = await entry.resolve();
      this.#tokenId = await window.getCancellableTokenSource();
      await window.pullImage(connection, name, this.log.writePullProgress, undefined, this.#tokenId);
      // A pull that ends normally after a cancel still counts as not done.
      return !this.#isCancelled;
    } catch (error: unknown) {
      // The task manager can cancel it too.
      const isCancelled = this.#isCancelled || (error instanceof Error && error.name === 'AbortError');
      if (!isCancelled)
        this.error = `Error while pulling image from ${connection.displayName}: ${messageOf(error)}`;
      return false;
    } finally {
      this.#tokenId = undefined;
      this.isRunning = false;
    }
  }

  async cancel(): Promise<void> {
    if (this.#tokenId === undefined) return;
    // Set before the await, because the pull may reject while the cancel request is still under
    // way.
    this.#isCancelled = true;
    await window.cancelToken(this.#tokenId);
  }
}
