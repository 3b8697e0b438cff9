/*
 * Turns the engines' image records into the rows that screens show, and sends deletions and
 * updates back over the bridge. One image becomes one record for each of its names, or a single
 * record if it has none; a manifest also carries the records of its member images. Badges and
 * icons come from views of extensions, whose conditions are evaluated against a context that is
 * first adapted to the image. The class keeps no state, but it does write to the context it is
 * given.
 */
import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import type { ImageUpdateResult } from '@velkor-desktop/core-api/image-update';
import { isNameInUse, type ImageUser as NamedImageUser } from '@velkor-desktop/core-api/images/isNameInUse';
import type { ViewInfo } from '@velkor-desktop/core-api/view';
import { isViewContributionBadge, isViewContributionIcon } from '@velkor-desktop/core-api/view-contribution';
import { humanizeAge } from '@velkor-desktop/ui';
import { filesize } from 'filesize';
import { evaluateWhen } from '../context/evaluateWhen.ts';
import ImageIcon from '../icons/ImageIcon.svelte';
import ManifestIcon from '../icons/ManifestIcon.svelte';
import { resolveIconReference } from '../icons/resolveIconReference.ts';
import { findImageByName } from './existing/findImageByName.ts';
import { getImageReference } from './getImageReference.ts';
import { type ImageInfoUI, NO_NAME } from './ImageInfoUI.ts';

/** What a container tells of its image. */
export type ImageUser = NamedImageUser & { engineId?: string };

/** What the screens make of the engines' images. */
export class ImageUtils {
  /**
   * "sha256:" and the twelve characters after it are cut apart before slicing, so ids with and
   * without the algorithm give the same short id.
   */
  getShortId(id: string): string {
    return id.replace(/^sha256:/, '').slice(0, 12);
  }

  getHumanSize(size: number): string {
    return filesize(size);
  }

  /** @param created in seconds since the Unix epoch */
  humanizeAge(created: number): string {
    // Date counts in milliseconds.
    return humanizeAge(new Date(created * 1000));
  }

  /** Without the tag, which stands behind the last colon. */
  getName(repoTag: string): string {
    // "localhost:5000/web:1" gives "localhost:5000/web", as the port's colon is not the last.
    // Without a colon the index is -1, which Math.max turns into 0, so the name is empty and does
    // not just lose its last character.
    return repoTag.slice(0, Math.max(0, repoTag.lastIndexOf(':')));
  }

  getTag(repoTag: string): string {
    // The 1 that is added skips the colon. A text without a name in front of a colon has no tag
    // either.
    const name = this.getName(repoTag);
    return name ? repoTag.slice(name.length + 1) : '';
  }

  getEngineId({ engineId }: EngineImageInfo): string {
    return engineId;
  }

  getEngineName({ engineName }: EngineImageInfo): string {
    return engineName;
  }

  getBase64EncodedName(name: string): string {
    return btoa(name);
  }

  getInUse(image: EngineImageInfo, repoTag?: string, containers: readonly ImageUser[] = []): boolean {
    // A container counts unless it is known to be of another engine: if either side lacks an
    // engine id, it stays in.
    const users = containers.filter(
      ({ engineId }) => !engineId || !image.engineId || engineId === image.engineId,
    );
    return isNameInUse(image, repoTag, users);
  }

  computeBagdes(
    image: EngineImageInfo,
    context?: ContextValues,
    views?: readonly ViewInfo[],
  ): ImageInfoUI['badges'] {
    return this.#listContributed(image, context, views)
      .filter(isViewContributionBadge)
      .map(({ badge }) => badge);
  }

  /** The class of the icon that an extension contributes for the image, if one does. */
  iconClass(
    image: EngineImageInfo,
    context?: ContextValues,
    views?: readonly ViewInfo[],
  ): string | undefined {
    // Only a text like "${kube}" changes when it is resolved, here to "velkor-desktop-icon-kube".
    // Texts that stay the same are dropped, and of several icons the last one wins.
    return this.#listContributed(image, context, views)
      .filter(isViewContributionIcon)
      .filter(({ icon }) => resolveIconReference(icon) !== icon)
      .map(({ icon }) => resolveIconReference(icon))
      .at(-1);
  }

  /**
   * Overwrites the keys of the image before it, so conditions have to be evaluated before the next
   * image is adapted.
   */
  adaptContextOnImage(context: ContextValues, { Labels }: EngineImageInfo): void {
    context.setValue('imageLabelKeys', Object.keys(Labels ?? {}));
  }

  /** @param images among them are those of a manifest */
  getImagesInfoUI(
    image: EngineImageInfo,
    containers?: readonly ImageUser[],
    context?: ContextValues,
    views?: readonly ViewInfo[],
    images: readonly EngineImageInfo[] = [],
  ): ImageInfoUI[] {
    const { Id, Created, Size, isManifest } = image;
    // Members become the children below through this same method, with the same list, so a
    // manifest among them gets its own children.
    const members = isManifest ? this.getImagesFromManifest(image, images) : [];
    const common = {
      id: Id,
      shortId: this.getShortId(Id),
      createdAt: Created,
      age: this.humanizeAge(Created),
      size: Size,
      humanSize: this.getHumanSize(Size),
      arch: image.Arch ?? '',
      engineId: this.getEngineId(image),
      engineName: this.getEngineName(image),
      badges: this.computeBagdes(image, context, views),
      icon: isManifest ? ManifestIcon : (this.iconClass(image, context, views) ?? ImageIcon),
      labels: image.Labels ?? {},
      isManifest,
      digest: image.Digest,
      children: members.flatMap(member => this.getImagesInfoUI(member, containers, context, views, images)),
    };
    // "localhost:5000/web@sha256:7" gives "localhost:5000/web".
    const repository = image.RepoDigests?.[0]?.split('@')[0];
    // Fills in what differs from name to name. An image without names passes no repoTag, so its
    // route has the encoded NO_NAME and its use is looked up without a name.
    const toRecord = (name: string, tag: string, repoTag?: string): ImageInfoUI => ({
      ...common,
      name,
      shownName: (name === NO_NAME && repository) || name,
      tag,
      base64RepoTag: this.getBase64EncodedName(repoTag ?? name),
      status: this.getInUse(image, repoTag, containers) ? 'USED' : 'UNUSED',
    });
    // Covers null, undefined and an empty list, so that the image still has a row.
    if (!image.RepoTags?.length) return [toRecord(NO_NAME, '')];
    return image.RepoTags.map(repoTag => toRecord(this.getName(repoTag), this.getTag(repoTag), repoTag));
  }

  /** The name may be written as a container has it, which was made from this image. */
  getImageInfoUI(
    image: EngineImageInfo,
    base64RepoTag: string,
    containers?: readonly ImageUser[],
    context?: ContextValues,
    views?: readonly ViewInfo[],
  ): ImageInfoUI | undefined {
    // A container may say "docker.io/library/web:2" where the image has "web:2"; the match gives
    // the image's own spelling, which the records are made from.
    const tag = findImageByName([image], [atob(base64RepoTag)])?.tag;
    // Without a match the given text is compared as it stands, so the record of an image without
    // names can be found too. No list of images is passed on below, so the children stay empty.
    const wanted = tag === undefined ? base64RepoTag : this.getBase64EncodedName(tag);
    return this.getImagesInfoUI(image, containers, context, views).find(
      record => record.base64RepoTag === wanted,
    );
  }

  /** Another engine may have the same images, which belong to its own manifests. */
  getImagesFromManifest(
    { isManifest, manifests, engineId }: EngineImageInfo,
    images: readonly EngineImageInfo[],
  ): EngineImageInfo[] {
    if (!isManifest || !manifests) return [];
    const digests = new Set(manifests.map(({ digest }) => digest));
    return images.filter(image => image.engineId === engineId && digests.has(image.Digest));
  }

  async deleteImage(image: ImageInfoUI): Promise<void> {
    const { engineId, id, name } = image;
    // NO_NAME is only a text for the screen and no reference that an engine knows, so the id takes
    // its place.
    await window.deleteImage(engineId, name === NO_NAME ? id : getImageReference(image), id);
  }

  updateImages(images: readonly ImageInfoUI[]): Promise<ImageUpdateResult[]> {
    return window.updateImages(images.map(({ engineId, id }) => ({ engineId, id })));
  }

  #listContributed(
    image: EngineImageInfo,
    context: ContextValues | undefined,
    views: readonly ViewInfo[] | undefined,
  ): ViewInfo['value'][] {
    if (!context || !views?.length) return [];
    // Has to come before the filter, whose conditions read the label keys from this context.
    this.adaptContextOnImage(context, image);
    // A view without a condition is left out, not taken to apply to each image.
    return views.map(({ value }) => value).filter(({ when }) => when && evaluateWhen(when, context));
  }
}
