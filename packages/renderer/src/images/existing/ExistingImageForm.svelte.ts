import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { DEFAULT_REGISTRY } from '@velkor-desktop/core-api/image-registry';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { NO_NAME } from '../ImageInfoUI.ts';
import { describeMissingImage } from '../pull/describeMissingImage.ts';
import { ImageNameEntry } from '../pull/ImageNameEntry.svelte.ts';
import type { ImageParameters } from '../pull/ImageParameters.ts';
import { ImagePull } from '../pull/ImagePull.svelte.ts';
import { ImageSuggestions } from '../pull/ImageSuggestions.svelte.ts';
import { findImageByName } from './findImageByName.ts';

/** Finds the image that a container is to be made of: on the engine, or else in a registry. */
export class ExistingImageForm {
  connection: ProviderContainerConnectionInfo | undefined = $state.raw();
  readonly entry = new ImageNameEntry();
  readonly pull = new ImagePull();
  readonly suggestions = new ImageSuggestions({
    registries: async () => [DEFAULT_REGISTRY],
    listLocal: async () => (await this.#listImages()).flatMap(listNames),
  });
  isBusy = $state(false);
  error = $state('');

  readonly isLocal = $derived(this.suggestions.localNames.includes(this.entry.name.trim()));

  /** Begins anew with the images of the chosen engine. */
  async openEngine(): Promise<void> {
    this.entry.clear();
    this.suggestions.clear();
    await this.suggestions.suggestImages('');
  }

  /** Resolves with the image to run; with nothing when there is none, which the form then explains. */
  async find(): Promise<ImageParameters | undefined> {
    const { connection, entry } = this;
    if (this.isBusy || entry.isBlank) return undefined;
    this.isBusy = true;
    this.error = '';
    const isLocal = this.isLocal;
    const isPulled = !isLocal && (await this.pull.start(connection, entry));
    const { name, aliases } = isLocal
      ? { name: entry.name.trim(), aliases: [entry.name.trim()] }
      : await entry.resolve();
    const engine = connection?.displayName ?? '';
    try {
      // An engine that can't pull the image may have it from before.
      const image = findImageByName(await this.#listImages(connection), aliases);
      if (!image && isPulled) this.error = describeMissingImage(name, engine);
      // It has gone since it was listed: now it can be pulled.
      if (!image && isLocal) await this.suggestions.suggestImages(name);
      return image;
    } catch (error: unknown) {
      console.error(`Error looking for the image ${name}`, error);
      if (isPulled) this.error = describeMissingImage(name, engine, true);
      else if (isLocal) this.error = messageOf(error);
      return undefined;
    } finally {
      this.isBusy = false;
    }
  }

  async #listImages(connection = this.connection): Promise<EngineImageInfo[]> {
    return connection ? window.listImages({ provider: connection }) : [];
  }
}

/** Engines give all images without a name the same one, which tells none of them apart. */
function listNames({ RepoTags }: EngineImageInfo): string[] {
  return (RepoTags ?? []).filter(repoTag => !repoTag.startsWith(`${NO_NAME}:`));
}
