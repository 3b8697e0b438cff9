/*
 * Leads a pull from the typed name to the id, engine and tag under which the image can be shown.
 * The pull itself comes first; only if it succeeds is the engine asked what the name stands for,
 * and the answer is then looked up in the image store. Failures of the pull stay in the pull
 * object, while those of the lookup go to the resolve error.
 */
import type { ResolvedImage } from '@velkor-desktop/core-api/image-info';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { waitForRecord } from '../../stores/waitForRecord.ts';
import { findImageByName } from '../existing/findImageByName.ts';
import { NO_NAME } from '../ImageInfoUI.ts';
import { imagesStore } from '../imagesInfos.ts';
import { describeMissingImage } from './describeMissingImage.ts';
import { getPreferredRegistries } from './getPreferredRegistries.ts';
import { ImageNameEntry } from './ImageNameEntry.svelte.ts';
import type { ImageParameters } from './ImageParameters.ts';
import { ImagePull } from './ImagePull.svelte.ts';
import { ImageSuggestions } from './ImageSuggestions.svelte.ts';

const LONGEST_WAIT = 10_000;
/** Pulls an image and finds out what its engine calls it. */
export class PullImageForm {
  connection: ProviderContainerConnectionInfo | undefined = $state.raw();
  readonly entry = new ImageNameEntry();
  readonly suggestions = new ImageSuggestions({ registries: getPreferredRegistries });
  readonly pull = new ImagePull();

  pulled: ImageParameters | undefined = $state.raw();
  /** Why the pulled image can't be shown. */
  resolveError = $state('');
  #isResolving = $state(false);

  /**
   * Joins both stages, because the pull is no longer running while its image is being looked up.
   */
  get isInProgress(): boolean {
    return this.pull.isRunning || this.#isResolving;
  }

  async start(): Promise<void> {
    // The connection is taken once, so that choosing another one during the pull doesn't send the
    // lookup to a different engine.
    const { connection, entry } = this;
    if (this.isInProgress) return;
    this.resolveError = '';
    const isPulled = await this.pull.start(connection, entry);
    // Without a connection the pull has already returned false; the second test narrows the type
    // for what follows.
    if (!isPulled || !connection) return;

    this.#isResolving = true;
    const { name } = await entry.resolve();
    try {
      const resolved = await window.resolveImage(connection, name);
      // No answer from the engine skips the wait and ends in the same message as an image that
      // never turns up in the store.
      this.pulled = resolved && (await this.#find(name, resolved));
      if (!this.pulled) this.resolveError = describeMissingImage(name, connection.displayName);
    } catch (error: unknown) {
      console.error(`Error resolving image ${name}`, error);
      this.resolveError = describeMissingImage(name, connection.displayName, true);
    } finally {
      this.#isResolving = false;
    }
  }

  async #find(name: string, { Id, engineId, repoTag }: ResolvedImage): Promise<ImageParameters | undefined> {
    const image = await waitForRecord(
      imagesStore,
      images => images.find(image => image.Id === Id && image.engineId === engineId),
      LONGEST_WAIT,
    );
    if (!image) return undefined;
    const tag = repoTag ?? image.RepoTags?.[0] ?? NO_NAME;
    // The name that was pulled wins if the image carries it. Otherwise the tag falls back from the
    // engine's answer to the image's first one and then to the marker for no name.
    return findImageByName([image], [name]) ?? { id: Id, engineId, tag };
  }
}
