import { splitImageName } from '@velkor-desktop/core-api/images/splitImageName';
import { Uri } from '@velkor-desktop/core-api/uri';
import { getImageReference } from '../getImageReference.ts';
import { type ImageInfoUI, NO_NAME } from '../ImageInfoUI.ts';

/** Saves images: those of one engine to a file, those of several to a folder with a file for each engine. */
export class SaveImagesForm {
  images: readonly ImageInfoUI[] = $state.raw([]);
  /** The one image for which the form was opened. */
  readonly singleImage: ImageInfoUI | undefined;
  readonly isOfSeveralEngines = $derived(new Set(this.images.map(({ engineId }) => engineId)).size > 1);

  #target: { path: string; isFolder: boolean } | undefined = $state.raw();

  constructor(images: readonly ImageInfoUI[]) {
    this.images = images;
    this.singleImage = images.length === 1 ? images[0] : undefined;
  }

  /** Empty while no target is chosen of the kind that is needed now. */
  get target(): string {
    return this.#target?.isFolder === this.isOfSeveralEngines ? this.#target.path : '';
  }

  /** By what the engine knows the image. */
  getName(image: ImageInfoUI): string {
    return image.name === NO_NAME ? image.shortId : getImageReference(image);
  }

  remove(image: ImageInfoUI): void {
    this.images = this.images.filter(other => other !== image);
  }

  async chooseTarget(): Promise<void> {
    const isFolder = this.isOfSeveralEngines;
    const path = await (isFolder ? this.#chooseFolder() : this.#chooseFile());
    if (path) this.#target = { path, isFolder };
  }

  async save(): Promise<void> {
    await window.saveImages({
      images: this.images.map(image => ({ id: this.getName(image), engineId: image.engineId })),
      outputTarget: this.target,
    });
  }

  async #chooseFolder(): Promise<string | undefined> {
    const [path] =
      (await window.openDialog({
        title: `Select the directory to save the ${this.singleImage ? 'image' : 'images'}`,
        selectors: ['openDirectory'],
      })) ?? [];
    return path;
  }

  async #chooseFile(): Promise<string | undefined> {
    const { repository } = splitImageName(this.singleImage ? this.getName(this.singleImage) : 'images');
    const answer = await window.saveDialog({
      title: 'Select the directory to export the container content',
      defaultUri: { scheme: 'file', fsPath: `${repository.slice(repository.lastIndexOf('/') + 1)}.tar` },
    });
    return answer && Uri.revive(answer).fsPath;
  }
}
