import { DEFAULT_REGISTRY } from '@velkor-desktop/core-api/image-registry';
import { DEFAULT_PREFIX } from '@velkor-desktop/core-api/images/defaultRegistry';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { checkImageTag } from './checkImageTag.ts';

/** From the last key to the question whether the registry has the tag. */
const PAUSE = 200;

/** The name of an image to pull, while the user types it, and what the engine and the registry know of it. */
export class ImageNameEntry {
  name = $state('');
  /** Why the name can't be used. */
  error = $state('');
  isTagFound = $state(true);
  tagWarning = $state('');
  /** What the engine itself would make of a short name, if that isn't an image of the default registry. */
  qualifiedName = $state('');
  useQualifiedName = $state(false);

  readonly isBlank = $derived(this.name.trim() === '');

  #connection: ProviderContainerConnectionInfo | undefined;
  #candidates: readonly string[] = [];
  #changes = 0;
  #resolution: Promise<void> | undefined;

  change(name: string, connection: ProviderContainerConnectionInfo | undefined): void {
    // The field also tells of keys that change nothing.
    if (name === this.name && connection === this.#connection) return;
    if (name !== this.name) this.error = name.trim() ? '' : 'Please enter a value';
    this.name = name;
    this.#connection = connection;
    const change = ++this.#changes;
    const isCurrent = (): boolean => change === this.#changes;
    this.#resolution = this.#resolveShortName(isCurrent);
    void this.#checkTag(isCurrent);
  }

  clear(): void {
    this.change('', this.#connection);
    this.error = '';
  }

  /** The name to pull, and all those under which the engine may then have the image. */
  async resolve(): Promise<{ name: string; aliases: readonly string[] }> {
    await this.#resolution;
    const name = this.name.trim();
    if (!this.qualifiedName) return { name, aliases: [name, ...this.#candidates] };
    const chosen = this.useQualifiedName ? this.qualifiedName : `${DEFAULT_PREFIX}${name}`;
    return { name: chosen, aliases: [chosen] };
  }

  async #resolveShortName(isCurrent: () => boolean): Promise<void> {
    const name = this.name.trim();
    let candidates: readonly string[] = [];
    if (this.#connection?.type === 'velkor' && name && !name.includes('/')) {
      try {
        candidates = await window.resolveShortnameImage(this.#connection, name);
      } catch (error: unknown) {
        console.error(`Unable to resolve the short name ${name}`, error);
      }
    }
    if (!isCurrent()) return;
    const isOfDefault = candidates.some(candidate => candidate.includes(DEFAULT_REGISTRY));
    this.#candidates = candidates;
    this.qualifiedName = (!isOfDefault && candidates[0]?.trim()) || '';
    if (!this.qualifiedName) this.useQualifiedName = false;
  }

  async #checkTag(isCurrent: () => boolean): Promise<void> {
    if (this.isBlank) {
      this.isTagFound = true;
      this.tagWarning = '';
      return;
    }
    await new Promise(resolve => setTimeout(resolve, PAUSE));
    if (!isCurrent()) return;
    const { isFound, warning } = await checkImageTag(this.name.trim());
    if (!isCurrent()) return;
    this.isTagFound = isFound;
    this.tagWarning = warning;
  }
}
