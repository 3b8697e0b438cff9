/*
 * Runs extension installations and keeps the state of each by extension id in a reactive map.
 * install sets the entry before it calls window, the log and error callbacks replace it while the
 * call runs, and stateOf reads it back. The single instance exported at the end holds this state
 * outside any component.
 */
import type { FeaturedExtension } from '@velkor-desktop/core-api/featured-extension';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { SvelteMap } from 'svelte/reactivity';

/** What is needed to install an extension. */
export type InstallableExtension = Pick<
  FeaturedExtension,
  'id' | 'displayName' | 'fetchable' | 'fetchLink' | 'fetchVersion'
>;

interface Installation {
  inProgress: boolean;
  percentage: string;
  error: string;
}

const NONE: Installation = { inProgress: false, percentage: '0%', error: '' };

/** Installs extensions. That goes on, and can be followed, when the user leaves the page on which it began. */
export class ExtensionInstallations {
  /**
   * An entry stays while an installation runs or after it failed. Each change sets a new object,
   * because SvelteMap doesn't notice changes inside its values.
   */
  readonly #installations = new SvelteMap<string, Installation>();

  stateOf({ id }: Pick<InstallableExtension, 'id'>): Installation {
    return this.#installations.get(id) ?? NONE;
  }

  async install(extension: InstallableExtension): Promise<void> {
    const { id, fetchLink } = extension;
    if (this.stateOf(extension).inProgress) return;
    console.log('User asked to install the extension with the following properties', extension);
    const fail = (error: string): void => {
      console.error(`got an error when installing ${id}`, error);
      this.#installations.set(id, { ...NONE, error });
    };
    const image = fetchLink?.trim();
    if (!image) {
      fail('No image to install');
      return;
    }
    const follow = (line: string): void => {
      console.log(line);
      // Of "sha256:12.tar - 45% - (45/100)" this takes "45%"; a line without a percentage leaves
      // the last one standing.
      const percentage = /\d+%/.exec(line)?.[0];
      if (percentage) this.#installations.set(id, { ...NONE, inProgress: true, percentage });
    };
    this.#installations.set(id, { ...NONE, inProgress: true });
    try {
      await window.extensionInstallFromImage(image, follow, fail, id);
      // The call can report a failure through the callback and still resolve, so the entry goes
      // only if it holds no error.
      if (!this.stateOf(extension).error) this.#installations.delete(id);
    } catch (error: unknown) {
      fail(messageOf(error));
    }
  }
}

export const extensionInstallations = new ExtensionInstallations();
