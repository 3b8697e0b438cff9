import { load } from 'js-yaml';
import { windowStorage } from '../../stores/windowStorage.ts';
import { applyYaml } from '../applyYaml.ts';

/** An object's text, as somebody may be changing it. What they have typed is there again when the page was loaded anew. */
export class YamlDraft {
  text: string = $state('');
  isApplying: boolean = $state(false);

  /** What the cluster has told last, or was given since. */
  #base: string = $state('');
  /** What the user has begun with. */
  #origin = '';

  constructor(
    private readonly contextName: string,
    private readonly uid: string,
    private readonly key: string,
  ) {
    const kept = windowStorage.get(key);
    if (kept) [this.text, this.#origin] = JSON.parse(kept);
  }

  get isChanged(): boolean {
    return this.text !== this.#base;
  }

  /** Whether more than blanks was typed, so that it is worth finding it again. */
  get isToBeKept(): boolean {
    if (!this.isChanged) return false;
    const [text, origin] = [this.text, this.#origin];
    if (text.replaceAll(/\s/g, '') !== origin.replaceAll(/\s/g, '')) return true;
    try {
      return JSON.stringify(load(text)) !== JSON.stringify(load(origin));
    } catch {
      // It isn't finished.
      return true;
    }
  }

  /** What the user has typed stays, however often the object changes; a mere blank only while more may come. */
  follow(newest: string, isInUse: boolean): void {
    if (!this.isChanged || !(isInUse || this.isToBeKept)) this.text = this.#origin = newest;
    this.#base = newest;
  }

  /** Nobody is about to type more. */
  leave(): void {
    if (!this.isToBeKept) this.revert();
  }

  edit(text: string): void {
    this.text = text;
    windowStorage.set(this.key, this.isChanged ? JSON.stringify([text, this.#origin]) : '');
  }

  async apply(): Promise<void> {
    const applied = this.text;
    const former = this.#base;
    this.isApplying = true;
    const isApplied = await applyYaml(
      this.contextName,
      () => window.kubernetesApplyResourcesFromYAML(this.contextName, applied, this.#origin),
      () => 'Successfully applied Kubernetes YAML',
    );
    if (isApplied) {
      // Another manifest was only applied here: the object's own text is what the cluster has made of it.
      const isOwn = applied.includes(this.uid);
      // The cluster can have told of the outcome before it answered.
      if (isOwn && this.#base === former) this.#base = applied;
      this.#origin = isOwn ? applied : this.#base;
      if (this.text === applied) this.revert();
      else this.edit(this.text);
    }
    this.isApplying = false;
  }

  revert(): void {
    this.#origin = this.#base;
    this.edit(this.#base);
  }
}
